import * as v from "valibot";
import { optional, readable, responseWith } from "../../api/replies";
import { requestService } from "../../api/requestService";

const Settings = v.pipe(
  v.looseObject({
    dictation_settings: v.looseObject({
      output_language_map: optional(readable(v.record(v.string(), v.string()))),
    }),
  }),
  v.transform(({ dictation_settings }) => dictation_settings.output_language_map ?? {}),
);

/** The variants chosen on any of the person's phones. */
export const fetchOutputLanguages = () =>
  requestService.fetch("/user/get_dictation_settings", {}, responseWith(Settings));
