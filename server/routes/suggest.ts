import { type Routes, requireString } from "../RouteHandler";
import { getSuggestions } from "../suggestions";

export const SUGGESTION_ROUTES: Routes = {
  // The app sends the locale of the input method as `variant`.
  "POST /keyboard/suggest": (_services, { body }) => ({
    data: getSuggestions(
      requireString(body, "input"),
      requireString(body, "variant"),
      requireString(body, "input_method"),
    ),
  }),
};
