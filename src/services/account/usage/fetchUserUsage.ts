import * as v from "valibot";
import type { UserUsage } from "../../../foundation/native/stored/UserUsage";
import { readable, responseWith } from "../../api/replies";
import { requestService } from "../../api/requestService";

const figure = v.nullish(v.number(), 0);

const Usage = v.looseObject({
  voice_transcription: readable(
    v.looseObject({
      total_words: figure,
      total_audio_seconds: figure,
      avg_wpm: figure,
      mins_saved: figure,
    }),
  ),
});

export async function fetchUserUsage(): Promise<UserUsage | undefined> {
  const request = { method: "POST", params: {} };
  const reply = await requestService.fetch("/user/usage_stats", request, responseWith(Usage));
  return reply.success ? reply.data.data.voice_transcription : undefined;
}
