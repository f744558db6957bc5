import { ApiError } from "../ApiError";
import { parseRecord } from "../json";
import { type Routes, requireString } from "../RouteHandler";
import {
  getDictationErrorMessage,
  parseDictationOptions,
  TRANSCRIPT_FAILED_MESSAGE,
} from "../voice/DictationService";
import { decodeAudio } from "../voice/decodeAudio";
import { parseInsertionPoint } from "../voice/fitTextToInsertionPoint";

export const VOICE_ROUTES: Routes = {
  "POST /ai/voice_flow": async ({ dictation }, { accountId, form, rule }) => {
    const receivedAt = performance.now();
    const audioId = requireString(Object.fromEntries(form), "audio_id");
    const options = parseDictationOptions(
      form.get("mode"),
      parseRecord(String(form.get("parameters"))),
    );
    const transcriber = dictation.createTranscriber();
    const insertionPoint = parseInsertionPoint(parseRecord(String(form.get("audio_context"))));
    const request = {
      accountId,
      audioId,
      transcriber,
      options,
      insertionPoint,
      receivedAt,
      textOverride: rule?.text,
    };
    try {
      if (rule?.text === undefined)
        transcriber.addSamples(await decodeUploadedRecording(form.get("audio_file")));
      const { text, debug } = await dictation.processDictation(request);
      return { data: { refine_text: text }, debug };
    } catch (error) {
      if (error instanceof ApiError) throw error;
      throw new ApiError(503, getDictationErrorMessage(error));
    }
  },
};

async function decodeUploadedRecording(file: FormDataEntryValue | null): Promise<Int16Array> {
  const isFile = file !== null && typeof file !== "string";
  const bytes = isFile && Buffer.from(await file.arrayBuffer());
  const samples = bytes && (await decodeAudio(bytes));
  if (!samples) throw new ApiError(400, TRANSCRIPT_FAILED_MESSAGE);
  return samples;
}
