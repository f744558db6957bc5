import type { InputMethod } from "../InputMethod";

type InputMethodIdentity = Pick<InputMethod, "id" | "language" | "locale" | "variant">;

export const createInputMethodIdentity = (
  locale: string,
  variant: string,
): InputMethodIdentity => ({
  id: `ime:${locale}:${variant}`,
  language: locale.replace(/-.*/, ""),
  locale,
  variant,
});

/** Like `createInputMethodIdentity`, but for an input method with a composition engine. */
export const createInputMethodIdentityWithEngine = (
  locale: string,
  variant: string,
): InputMethodIdentity & Required<Pick<InputMethod, "engine">> => ({
  ...createInputMethodIdentity(locale, variant),
  engine: { type: "rime", schemaId: `${locale.replace("-", "_")}_${variant}` },
});
