import * as v from "valibot";
import { requestService } from "../../api/requestService";
import {
  createResponseSchema,
  dropInvalidEntries,
  optionalOrNull,
} from "../../api/responseSchemas";

const OutputLanguagesSchema = v.pipe(
  v.looseObject({
    dictation_settings: v.looseObject({
      output_language_map: optionalOrNull(dropInvalidEntries(v.record(v.string(), v.string()))),
    }),
  }),
  v.transform(({ dictation_settings }) => dictation_settings.output_language_map ?? {}),
);

/**
 * Fetches the user's language variants, such as "en-GB" for "en". They are synced between devices.
 */
export const fetchOutputLanguages = () =>
  requestService.fetch(
    "/user/get_dictation_settings",
    {},
    createResponseSchema(OutputLanguagesSchema),
  );
