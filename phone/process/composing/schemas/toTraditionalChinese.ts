import koffi from "koffi";

/**
 * In the characters that librime's Chinese dictionary is written in. The library for that
 * comes with librime, and is reached through it: its own name changes with each version.
 */
export function toTraditionalChinese(text: string): string {
  const library = koffi.load("librime.so.1");
  const converter = library.func("void *opencc_open(str)")("s2t.json");
  const convert = library.func("str opencc_convert_utf8(void *, str, size_t)");
  const converted = convert(converter, text, Buffer.byteLength(text));
  library.func("int opencc_close(void *)")(converter);
  return converted;
}
