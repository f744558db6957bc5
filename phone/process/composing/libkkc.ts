import koffi from "koffi";

// Types without names: the tests load this module more than once in one process.
const library = koffi.load("libkkc.so.2");
const release = koffi.load("libgobject-2.0.so.0").func("void g_object_unref(void *)");
const free = koffi.load("libglib-2.0.so.0").func("void g_free(void *)");
const initialize = library.func("void kkc_init()");
const loadModel = library.func("void *kkc_language_model_load(str, void *)");
const createDecoder = library.func("void *kkc_decoder_create(void *)");
const decode = library.func("void *kkc_decoder_decode(void *, str, int, void *, int, void *)");
const getReading = library.func("str kkc_segment_get_input(void *)");
const getWriting = library.func("str kkc_segment_get_output(void *)");

/** In a segment: behind its type, its count of users and its private part. */
const NEXT_SEGMENT = 32;

initialize();
const model = loadModel("sorted3", null);
if (!model) throw new Error("libkkc has no model of Japanese.");
const decoder = createDecoder(model);

export interface Segment {
  reading: string;
  writing: string;
}

/** The likeliest ways to write a text in kana, the best one first. */
export function writeSentence(kana: string, most: number): Segment[][] {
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
