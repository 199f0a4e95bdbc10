#pragma once
#include "Shader.h"
#include "Texture.h"

namespace engine {
// Values for a shader, by name.
class PropertyBlock {
public:
    template<class T>
    void Set(std::string_view name, const T& value)
    {
        Put(name, Value(value));
    }
    template<class T>
    T Get(std::string_view name) const // null, transparent black or 0 if there is no such value
    {
        const Value* value = Find(name);
        return value ? value->As<T>() : Value().As<T>();
    }
    bool IsEmpty() const { return m_Values.empty(); }

    struct Value {
        enum class Kind { Number, Vector, Color, Texture, Buffer } kind = Kind::Number;
        Vector4 numbers{0};
        Ref<Object> object;

        Value() = default;
        template<class T>
        Value(const T& from)
        {
            if constexpr (std::is_arithmetic_v<T>)
                numbers = Vector4(static_cast<float>(from), 0, 0, 0);
            else if constexpr (std::is_same_v<T, engine::Color>)
                kind = Kind::Color, numbers = {from.r, from.g, from.b, from.a};
            else if constexpr (std::is_same_v<T, Vector2>)
                kind = Kind::Vector, numbers = {from.x, from.y, 0, 0};
            else if constexpr (std::is_same_v<T, Vector3>)
                kind = Kind::Vector, numbers = {from, 0};
            else if constexpr (std::is_same_v<T, Vector4>)
                kind = Kind::Vector, numbers = from;
            else if constexpr (std::is_convertible_v<T, Ref<engine::Texture>>)
                kind = Kind::Texture, object = Ref<engine::Texture>(from);
            else
                kind = Kind::Buffer, object = Ref<Object>(from);
        }
        template<class T>
        T As() const
        {
            if constexpr (std::is_arithmetic_v<T>)
                return static_cast<T>(numbers.x);
            else if constexpr (std::is_same_v<T, engine::Color>)
                return {numbers.x, numbers.y, numbers.z, numbers.w};
            else if constexpr (std::is_same_v<T, Vector2> || std::is_same_v<T, Vector3> || std::is_same_v<T, Vector4>)
                return T(numbers);
            else // a reference to a texture or buffer
                return CastTo(T());
        }

    private:
        template<class T>
        Ref<T> CastTo(Ref<T>) const
        {
            return object.As<T>();
        }
    };
    const Value* Find(std::string_view name) const;
    void Put(std::string_view name, Value value);

private:
    std::map<std::string, Value, std::less<>> m_Values;
};

// What a surface looks like. Colours are sRGB.
class Material : public Asset {
public:
    Ref<Shader> shader;
    Color color;                                          // "_Color"
    Ref<Texture> mainTexture;                             // "_MainTex"
    Vector2 mainTextureOffset{0}, mainTextureScale{1, 1}; // "_MainTex_ST"

    Material() = default;
    explicit Material(Ref<Shader> shader) : shader(shader) {}

    // Finds a material by the name that models use. If there is none, logs an error and returns a magenta one.
    static Ref<Material> Named(std::string_view name);
    Ref<Material> MakeCopy() const;
    bool IsCopy() const { return m_IsCopy; } // not an asset that other objects use too

    bool Has(std::string_view name) const; // whether the shader has this property; it ignores others
    template<class T>
    void Set(std::string_view name, const T& value)
    {
        Put(name, PropertyBlock::Value(value));
    }
    template<class T>
    T Get(std::string_view name) const
    {
        return Read(name).As<T>();
    }

    PropertyBlock::Value Read(std::string_view name) const; // the shader's default if none was set

private:
    void Put(std::string_view name, PropertyBlock::Value value);

    PropertyBlock m_Values;
    bool m_IsCopy = false;
};
}
