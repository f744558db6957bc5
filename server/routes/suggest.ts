import { type Paths, textIn } from "../calls";
import { suggest } from "../suggestions";

export const SUGGESTION_PATHS: Paths = {
  // The variant carries the locale of the input method.
  "POST /keyboard/suggest": (_backend, { body }) => ({
    data: suggest(textIn(body, "input"), textIn(body, "variant"), textIn(body, "input_method")),
  }),
};
