import { requestService } from "../../api/requestService";

/**
 * Replaces all language variants of the account. The server deletes variants that the map doesn't
 * contain.
 */
export const sendOutputLanguages = (output_language_map: Record<string, string>) =>
  requestService.fetch("/user/set_dictation_settings", {
    method: "POST",
    params: { output_language_map },
  });
