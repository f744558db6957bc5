import * as v from "valibot";
import { optional, readable, replyWith } from "../../api/replies";
import { requestService } from "../../api/requestService";

const Settings = v.looseObject({
  dictation_settings: v.looseObject({
    output_language_map: optional(readable(v.record(v.string(), v.string()))),
  }),
});

/** The variants chosen on any of the person's phones; undefined without an answer. */
export async function fetchOutputLanguages(): Promise<Record<string, string> | undefined> {
  const path = "/user/get_dictation_settings";
  const reply = await requestService.fetch(path, {}, replyWith(Settings));
  if (!reply.success) return undefined;
  return reply.data.data.dictation_settings.output_language_map ?? {};
}
