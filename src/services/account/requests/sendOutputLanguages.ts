import { requestService } from "../../api/requestService";

/** The whole map: the server keeps no entry that is not in it. */
export const sendOutputLanguages = (output_language_map: Record<string, string>) =>
  requestService.fetch("/user/set_dictation_settings", {
    method: "POST",
    params: { output_language_map },
  });
