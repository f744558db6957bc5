import koffi from "koffi";

/** In a segment: behind its type, its count of users and its private part. */
const NEXT_SEGMENT = 32;

// Types without names: the tests load this module more than once in one process.
function open() {
  const library = koffi.load("libkkc.so.2");
  library.func("void kkc_init()")();
  const model = library.func("void *kkc_language_model_load(str, void *)")("sorted3", null);
  if (!model) throw new Error("libkkc has no model of Japanese.");
  return {
    decoder: library.func("void *kkc_decoder_create(void *)")(model),
    decode: library.func("void *kkc_decoder_decode(void *, str, int, void *, int, void *)"),
    getReading: library.func("str kkc_segment_get_input(void *)"),
    getWriting: library.func("str kkc_segment_get_output(void *)"),
    release: koffi.load("libgobject-2.0.so.0").func("void g_object_unref(void *)"),
    free: koffi.load("libglib-2.0.so.0").func("void g_free(void *)"),
  };
}

let kkc: ReturnType<typeof open> | undefined;
try {
  kkc = open();
} catch (error) {
  // The other languages need none of it.
  console.warn("Japanese sentences are often wrong without libkkc:", (error as Error).message);
}

export interface Segment {
  reading: string;
  writing: string;
}

/** The likeliest ways to write a text in kana, the best one first. */
export function writeSentence(kana: string, most: number): Segment[][] {
  if (!kkc) return [];
  const { decoder, decode, getReading, getWriting, release, free } = kkc;
  const length = Buffer.alloc(4);
  const list = decode(decoder, kana, most, null, 0, length);
  const sentences: unknown[] = koffi.decode(list, koffi.array("void *", length.readInt32LE()));
  const found = sentences.map((first) => {
    const segments: Segment[] = [];
    for (let part = first; part; part = koffi.decode(part, NEXT_SEGMENT, "void *")) {
      segments.push({ reading: getReading(part), writing: getWriting(part) });
    }
    release(first);
    return segments;
  });
  free(list);
  return found;
}
