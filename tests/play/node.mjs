// node.mjs PROGRAM.wasm ARGUMENT…: runs a test program for WebAssembly, without the functions that a page would provide.
import { readFile } from 'node:fs/promises';
import { WASI } from 'node:wasi';

const [, , program, ...words] = process.argv;
const wasi = new WASI({ version: 'preview1', args: [program, ...words], env: process.env, returnOnExit: true });
const module = await WebAssembly.compile(await readFile(program));
const imports = { wasi_snapshot_preview1: wasi.wasiImport };
for (const { module: from, name } of WebAssembly.Module.imports(module))
    (imports[from] ??= {})[name] ??= () => 0;
process.exitCode = wasi.start(await WebAssembly.instantiate(module, imports));
