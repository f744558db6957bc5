import * as v from "valibot";
import type { UserUsage } from "../../../foundation/native/stored/UserUsage";
import { requestService } from "../../api/requestService";
import { createResponseSchema, dropInvalidEntries } from "../../api/responseSchemas";

const NumberOrZeroSchema = v.nullish(v.number(), 0);

const UsageSchema = v.looseObject({
  voice_transcription: dropInvalidEntries(
    v.looseObject({
      total_words: NumberOrZeroSchema,
      total_audio_seconds: NumberOrZeroSchema,
      avg_wpm: NumberOrZeroSchema,
      mins_saved: NumberOrZeroSchema,
    }),
  ),
});

export async function fetchUserUsage(): Promise<UserUsage | undefined> {
  const request = { method: "POST", params: {} };
  const response = await requestService.fetch(
    "/user/usage_stats",
    request,
    createResponseSchema(UsageSchema),
  );
  return response.success ? response.data.data.voice_transcription : undefined;
}
