/** A keyboard layout for one language, with its keys and their behavior. */
export interface InputMethod {
  /** Has the form "ime:LOCALE:VARIANT". */
  id: string;
  language: string;
  locale: string;
  /** The name of the layout, which is unique within the locale. */
  variant: string;
  /** Displayed in the page switcher and in the corner of the space bar. */
  shortLabel: string;
  displayLanguage: string;
  /** The displayed name of the layout, or its translation key in the main app. */
  displayVariant: string;
  /**
   * Engine that composes what the user types. Without an engine, characters are inserted directly.
   */
  engine?: { type: "rime"; schemaId: string };
  layout: { views: Record<string, KeyboardLayoutView> };
  behaviors: InputMethodBehaviors;
}

/** Differences between the behavior of input methods. A missing flag counts as false. */
export interface InputMethodBehaviors {
  /** Turns shift on at the beginning of a sentence. */
  autoCapitalize?: boolean;
  showCandidateInToolbar?: boolean;
  showCompositionInToolbar?: boolean;
  /** Shows the composing text in the toolbar only if there are no candidates. */
  compositionCandidateAdaptiveLayout?: boolean;
  textCarouselVariant?: "compact";
  spaceSelectsFirstCandidate?: boolean;
  spaceSelectsWithInsertSpace?: boolean;
  selectCandidateWithInsertSpace?: boolean;
  returnCommitsPreedit?: boolean;
  disableReturnActionAfterCommit?: boolean;
  /** Shows the composing text in the text field. */
  showCompositionInline?: boolean;
  /**
   * Inserts the composing text in such a way that the host app knows that it is composing text.
   * Otherwise, the keyboard inserts ordinary text, and replaces it after each key press.
   */
  useMarkedTextForComposition?: boolean;
  /** Views in which a pressed key shows no enlarged preview. */
  disablePopupInViews?: string[];
  /**
   * Each further quick tap on a key replaces the typed character with the next one of its
   * `FlickSet`.
   */
  enableConsecutiveTap?: boolean;
  /** Views in which a quick swipe from a key types a character of its `FlickSet`. */
  quickSwipeFlickViews?: string[];
}

export type KeyboardLayoutView = RowLayoutView | GridLayoutView;

interface BaseLayoutView {
  /** Gaps between the keys in points. The typing page has default values for them. */
  rowGap?: number;
  columnGap?: number;
  /**
   * The characters that a long press offers, by the character that the key types at that moment.
   */
  longPress?: LongPressTable;
  /**
   * Whether the engine composes characters that the user selects by a long press or a flick.
   * Otherwise, they are inserted directly.
   */
  longPressVariantUsesRime?: boolean;
}

/** A layout with rows of equal height. The keys of a row share its width. */
export interface RowLayoutView extends BaseLayoutView {
  rows: KeyDefinition[][];
  /** Padding that makes both lowercase and uppercase letters look centred in their keys. */
  characterCasePadding?: CharacterCasePadding;
}

/** A layout whose keys are placed on a grid of equal columns and rows. */
export interface GridLayoutView extends BaseLayoutView {
  columnCount: number;
  rowCount: number;
  cells: GridKeyPlacement[];
  /** The `FlickSet` of each key, by the character that the key types. */
  flickPress?: Record<string, FlickSet>;
}

/** Position of a key on the grid. Columns and rows are numbered from 0. */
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

/**
 * The characters of one key: `center` is typed by a tap, the others by a flick in their direction.
 */
export interface FlickSet {
  center: KeyDefinition;
  left?: KeyDefinition;
  top?: KeyDefinition;
  right?: KeyDefinition;
  bottom?: KeyDefinition;
}

/**
 * A string is a character key that displays and types this text, and its uppercase form with shift.
 */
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
  /** The text to type, the view to switch to, or a key code for the engine. */
  value?: string;
  /** By default, the key displays its value. */
  label?: string;
  /**
   * Typed while shift is on. By default, this is the uppercase form of the value, or the value
   * itself if the key has a label.
   */
  uppercaseValue?: string;
  uppercaseLabel?: string;
  /** Displayed below the label in a smaller size. */
  subtitle?: string;
  /** The key's share of the row's width; 1 by default. */
  flex?: number;
  /** A fixed width in points, which doesn't depend on the width of the row. */
  width?: number;
  /**
   * For a spacer: value of the neighbouring key that receives the spacer's touches, or "backspace".
   */
  delegateKey?: string;
  /** Replaces this key while the user is composing a word. */
  compositionOverride?: KeyRecord;
  /**
   * In views with quick swipes, prevents a swipe to another keyboard page while the key is pressed.
   */
  lockSwipeWhilePressed?: boolean;
  props?: KeyProps;
}

export interface KeyProps {
  labelStyle?: { fontSize?: number; transform?: { translateY: number }[] };
  /** Height of the icon in points. */
  iconSize?: number;
  /** Inserts the value without composing it. A word that is being composed is committed first. */
  directInsert?: boolean;
  /** The same as `directInsert`, but only while shift is on. */
  directInsertWhenUppercase?: boolean;
  /** The symbols that the composer panel offers while the user isn't composing a word. */
  symbols?: string[];
  composingLabel?: string;
}
