import type { InputMethodBehaviors } from "../InputMethod";

/** Of keyboards that compose other characters than stand on their keys. */
export const COMPOSING_BEHAVIORS: InputMethodBehaviors = {
  showCandidateInToolbar: true,
  textCarouselVariant: "compact",
  spaceSelectsFirstCandidate: true,
  disableReturnActionAfterCommit: true,
  showCompositionInline: true,
  useMarkedTextForComposition: true,
};
