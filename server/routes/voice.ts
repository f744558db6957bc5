import { ApiError } from "../ApiError";
import { type Paths, textIn } from "../calls";
import { parseRecord } from "../json";
import { readWish, reasonOf, UNREADABLE } from "../voice/Dictation";
import { decodeAudio } from "../voice/decodeAudio";
import { readPlace } from "../voice/fitIntoText";

export const VOICE_PATHS: Paths = {
  "POST /ai/voice_flow": async ({ dictation }, { account, form, rule }) => {
    const since = performance.now();
    const audioId = textIn(Object.fromEntries(form), "audio_id");
    const wish = readWish(form.get("mode"), parseRecord(String(form.get("parameters"))));
    const listener = dictation.listen();
    const place = readPlace(parseRecord(String(form.get("audio_context"))));
    const question = { account, audioId, listener, wish, place, since, given: rule?.text };
    try {
      if (rule?.text === undefined) listener.add(await samplesIn(form.get("audio_file")));
      const { text, debug } = await dictation.answer(question);
      return { data: { refine_text: text }, debug };
    } catch (error) {
      if (error instanceof ApiError) throw error;
      throw new ApiError(503, reasonOf(error));
    }
  },
};

async function samplesIn(file: FormDataEntryValue | null): Promise<Int16Array> {
  const isFile = file !== null && typeof file !== "string";
  const bytes = isFile && Buffer.from(await file.arrayBuffer());
  const samples = bytes && (await decodeAudio(bytes));
  if (!samples) throw new ApiError(400, UNREADABLE);
  return samples;
}
