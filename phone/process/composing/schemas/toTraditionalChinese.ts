import koffi from "koffi";

/**
 * Converts simplified to traditional characters, because librime's Chinese dictionary uses
 * traditional ones. The conversion functions belong to the OpenCC library. They are loaded through
 * librime, because OpenCC's file name changes with each version.
 */
export function toTraditionalChinese(text: string): string {
  const library = koffi.load("librime.so.1");
  const converter = library.func("void *opencc_open(str)")("s2t.json");
  const convert = library.func("str opencc_convert_utf8(void *, str, size_t)");
  const converted = convert(converter, text, Buffer.byteLength(text));
  library.func("int opencc_close(void *)")(converter);
  return converted;
}
