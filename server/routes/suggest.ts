import { type Routes, requireString } from "../RouteHandler";
import { getSuggestions } from "../suggestions";

export const SUGGESTION_ROUTES: Routes = {
  // `variant` is the locale of the input method.
  "POST /keyboard/suggest": (_services, { body }) => ({
    data: getSuggestions(
      requireString(body, "input"),
      requireString(body, "variant"),
      requireString(body, "input_method"),
    ),
  }),
};
