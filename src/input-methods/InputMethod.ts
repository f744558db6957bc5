/** A keyboard for one language: its keys, and how they behave. */
export interface InputMethod {
  /** "ime:", the locale, ":" and the variant. */
  id: string;
  language: string;
  locale: string;
  /** The layout's name, unique within the locale. */
  variant: string;
  /** For the page switcher and the corner of the space bar. */
  shortLabel: string;
  displayLanguage: string;
  /** A name as it stands, or a key of the main app's texts. */
  displayVariant: string;
  /** Composes what is typed. Without one, characters go straight into the field. */
  engine?: { type: "rime"; schemaId: string };
  layout: { views: Record<string, KeyboardLayoutView> };
  behaviors: InputMethodBehaviors;
}

/** What differs between input methods; a missing flag is off. */
export interface InputMethodBehaviors {
  /** A page opens with shift on, for one letter. */
  autoCapitalize?: boolean;
  showCandidateInToolbar?: boolean;
  showCompositionInToolbar?: boolean;
  /** The toolbar shows the composition only while there are no candidates. */
  compositionCandidateAdaptiveLayout?: boolean;
  textCarouselVariant?: "compact";
  spaceSelectsFirstCandidate?: boolean;
  spaceSelectsWithInsertSpace?: boolean;
  selectCandidateWithInsertSpace?: boolean;
  returnCommitsPreedit?: boolean;
  disableReturnActionAfterCommit?: boolean;
  /** The word that is being composed stands in the field itself. */
  showCompositionInline?: boolean;
  /** There it is the host's composing text, not plain text that is written anew. */
  useMarkedTextForComposition?: boolean;
  /** Views in which a pressed key rises no preview. */
  disablePopupInViews?: string[];
  /** Quick taps on a key walk through its flick set. */
  enableConsecutiveTap?: boolean;
  /** Views in which a quick swipe from a key chooses from its flick set. */
  quickSwipeFlickViews?: string[];
}

export type KeyboardLayoutView = RowLayoutView | GridLayoutView;

interface BaseLayoutView {
  /** Points between the keys; the typing surface has its usual ones. */
  rowGap?: number;
  columnGap?: number;
  /** What a held key offers, by what the key types at that moment. */
  longPress?: LongPressTable;
  /** A chosen variant is composed like a typed character. */
  longPressVariantUsesRime?: boolean;
}

/** Rows of one height, whose keys share the width. */
export interface RowLayoutView extends BaseLayoutView {
  rows: KeyDefinition[][];
  /** Keeps small and capital letters at the same height in their keys. */
  characterCasePadding?: CharacterCasePadding;
}

/** Keys on columns of one width and rows of one height. */
export interface GridLayoutView extends BaseLayoutView {
  columnCount: number;
  rowCount: number;
  cells: GridKeyPlacement[];
  /** By what the key types. */
  flickPress?: Record<string, FlickSet>;
}

/** Columns and rows count from 0. */
export interface GridKeyPlacement {
  key: KeyDefinition;
  column: number;
  row: number;
  columnSpan: number;
  rowSpan: number;
}

export interface CharacterCasePadding {
  lowercase: { paddingTop: number; paddingBottom: number };
  uppercase: { paddingTop: number; paddingBottom: number };
}

export type LongPressTable = Record<string, KeyDefinition[]>;

/** What a finger chooses by the direction in which it leaves the key. */
export interface FlickSet {
  center: KeyDefinition;
  left?: KeyDefinition;
  top?: KeyDefinition;
  right?: KeyDefinition;
  bottom?: KeyDefinition;
}

/** A text is a character key that types and shows it, with shift its capital. */
export type KeyDefinition = string | KeyRecord;

export type KeyType =
  | "character"
  | "space"
  | "return"
  | "backspace"
  | "shift"
  | "spacer"
  | "switchView"
  | "composerPanel"
  | "newline"
  | "cursorRight"
  | "rotateClockwise"
  | "rotateCounterClockwise"
  | "toggleCase"
  | "keyCode";

export interface KeyRecord {
  type: KeyType;
  /** A text to type, the view to show, or a key code for the engine. */
  value?: string;
  /** Without one, the key shows its value. */
  label?: string;
  /** With shift on. Keys without a label have the capital of their value. */
  uppercaseValue?: string;
  uppercaseLabel?: string;
  /** A smaller line under the label. */
  subtitle?: string;
  /** Its share of the row's width; 1 when absent. */
  flex?: number;
  /** In points, whatever the row's width. */
  width?: number;
  /** For a spacer: the value of the key that takes its touches, or "backspace". */
  delegateKey?: string;
  /** Stands in for the key while something is being composed. */
  compositionOverride?: KeyRecord;
  /** Holds the keyboard's page in place, in views with quick swipes. */
  lockSwipeWhilePressed?: boolean;
  props?: KeyProps;
}

export interface KeyProps {
  labelStyle?: { fontSize?: number; transform?: { translateY: number }[] };
  /** Height in points. */
  iconSize?: number;
  /** The value is written as it stands, beside what is being composed. */
  directInsert?: boolean;
  /** The same for the capital alone. */
  directInsertWhenUppercase?: boolean;
  /** What the composer panel offers while nothing is being composed. */
  symbols?: string[];
  composingLabel?: string;
}
