import type { InputMethod } from "../InputMethod";

type Identity = Pick<InputMethod, "id" | "language" | "locale" | "variant">;

export const identity = (locale: string, variant: string): Identity => ({
  id: `ime:${locale}:${variant}`,
  language: locale.replace(/-.*/, ""),
  locale,
  variant,
});

/** The same, for an input method that composes. */
export const composing = (
  locale: string,
  variant: string,
): Identity & Required<Pick<InputMethod, "engine">> => ({
  ...identity(locale, variant),
  engine: { type: "rime", schemaId: `${locale.replace("-", "_")}_${variant}` },
});
