import type { InputMethod } from "../InputMethod";

type InputMethodIdentity = Pick<InputMethod, "id" | "language" | "locale" | "variant">;

export const createIdentity = (locale: string, variant: string): InputMethodIdentity => ({
  id: `ime:${locale}:${variant}`,
  language: locale.replace(/-.*/, ""),
  locale,
  variant,
});

/** Like `createIdentity`, but for an input method with a composition engine. */
export const createIdentityWithEngine = (
  locale: string,
  variant: string,
): InputMethodIdentity & Required<Pick<InputMethod, "engine">> => ({
  ...createIdentity(locale, variant),
  engine: { type: "rime", schemaId: `${locale.replace("-", "_")}_${variant}` },
});
