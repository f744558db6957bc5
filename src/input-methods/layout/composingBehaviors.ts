import type { InputMethodBehaviors } from "../InputMethod";

/**
 * Behaviors of input methods that convert typed letters to other characters, for example to
 * Chinese.
 */
export const COMPOSING_BEHAVIORS: InputMethodBehaviors = {
  showCandidateInToolbar: true,
  textCarouselVariant: "compact",
  spaceSelectsFirstCandidate: true,
  disableReturnActionAfterCommit: true,
  showCompositionInline: true,
  useMarkedTextForComposition: true,
};
