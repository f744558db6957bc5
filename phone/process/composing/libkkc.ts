import koffi from "koffi";

/**
 * Byte offset of the pointer to the next segment in libkkc's `KkcSegment` struct. The `GObject`
 * members and the pointer to the private data come first.
 */
const NEXT_SEGMENT_OFFSET = 32;

// Don't name koffi's types. Tests load this module several times in one process, and koffi rejects
// a second type with the same name.
function loadLibkkc() {
  const library = koffi.load("libkkc.so.2");
  library.func("void kkc_init()")();
  const model = library.func("void *kkc_language_model_load(str, void *)")("sorted3", null);
  if (!model) throw new Error("libkkc's language model for Japanese is missing.");
  return {
    decoder: library.func("void *kkc_decoder_create(void *)")(model),
    decode: library.func("void *kkc_decoder_decode(void *, str, int, void *, int, void *)"),
    getReading: library.func("str kkc_segment_get_input(void *)"),
    getWrittenForm: library.func("str kkc_segment_get_output(void *)"),
    releaseObject: koffi.load("libgobject-2.0.so.0").func("void g_object_unref(void *)"),
    freeMemory: koffi.load("libglib-2.0.so.0").func("void g_free(void *)"),
  };
}

let kkc: ReturnType<typeof loadLibkkc> | undefined;
try {
  kkc = loadLibkkc();
} catch (error) {
  // Continue without libkkc, because only Japanese needs it.
  console.warn(
    "libkkc is not available, so Japanese sentences are often converted wrongly:",
    (error as Error).message,
  );
}

export interface ConvertedSegment {
  reading: string;
  writtenForm: string;
}

/** Returns the most likely written forms of a kana text, ordered from best to worst. */
export function convertKana(kana: string, maxCount: number): ConvertedSegment[][] {
  if (!kkc) return [];
  const { decoder, decode, getReading, getWrittenForm, releaseObject, freeMemory } = kkc;
  const countBuffer = Buffer.alloc(4);
  const resultList = decode(decoder, kana, maxCount, null, 0, countBuffer);
  const firstSegments: unknown[] = koffi.decode(
    resultList,
    koffi.array("void *", countBuffer.readInt32LE()),
  );
  const conversions = firstSegments.map((firstSegment) => {
    const segments: ConvertedSegment[] = [];
    for (
      let segment = firstSegment;
      segment;
      segment = koffi.decode(segment, NEXT_SEGMENT_OFFSET, "void *")
    ) {
      segments.push({ reading: getReading(segment), writtenForm: getWrittenForm(segment) });
    }
    releaseObject(firstSegment);
    return segments;
  });
  freeMemory(resultList);
  return conversions;
}
