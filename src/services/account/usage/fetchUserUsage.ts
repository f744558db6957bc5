import * as v from "valibot";
import type { UserUsage } from "../../../foundation/native/stored/UserUsage";
import { requestService } from "../../api/requestService";
import { dropInvalidEntries, responseWith } from "../../api/responseSchemas";

const numberOrZero = v.nullish(v.number(), 0);

const UsageSchema = v.looseObject({
  voice_transcription: dropInvalidEntries(
    v.looseObject({
      total_words: numberOrZero,
      total_audio_seconds: numberOrZero,
      avg_wpm: numberOrZero,
      mins_saved: numberOrZero,
    }),
  ),
});

export async function fetchUserUsage(): Promise<UserUsage | undefined> {
  const request = { method: "POST", params: {} };
  const response = await requestService.fetch(
    "/user/usage_stats",
    request,
    responseWith(UsageSchema),
  );
  return response.success ? response.data.data.voice_transcription : undefined;
}
