#include "QrCode.h"
#include <qrencode.h>

namespace engine {
Bitmap MakeQrCode(const std::string& text)
{
    const std::unique_ptr<QRcode, decltype(&QRcode_free)> code(QRcode_encodeString(text.c_str(), 0, QR_ECLEVEL_M, QR_MODE_8, true),
                                                               QRcode_free);
    if (!code)
        throw Error("cannot make a QR code for a text of " + std::to_string(text.size()) + " bytes");
    constexpr int edge = 4; // width of the white margin, in squares
    Bitmap picture(code->width + 2 * edge, code->width + 2 * edge, Color(1, 1, 1, 1));
    for (int y = 0; y < code->width; ++y)
        for (int x = 0; x < code->width; ++x)
            if (code->data[y * code->width + x] & 1)
                std::fill_n(picture.At(x + edge, y + edge), 3, 0);
    return picture;
}
}
