import type { InputMethodBehaviors } from "../InputMethod";

/** For input methods that convert the typed letters to other characters, such as Chinese ones. */
export const COMPOSING_BEHAVIORS: InputMethodBehaviors = {
  showCandidateInToolbar: true,
  textCarouselVariant: "compact",
  spaceSelectsFirstCandidate: true,
  disableReturnActionAfterCommit: true,
  showCompositionInline: true,
  useMarkedTextForComposition: true,
};
