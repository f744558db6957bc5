/** A keyboard layout for one language, with its keys and their behavior. */
export interface InputMethod {
  /** Format: "ime:LOCALE:VARIANT". */
  id: string;
  language: string;
  locale: string;
  /** Name of the layout. Unique within its locale. */
  variant: string;
  /** Short name for the page switcher and the corner of the space bar. */
  shortLabel: string;
  displayLanguage: string;
  /** Name of the layout for the user, or the translation key of that name. */
  displayVariant: string;
  /**
   * The engine that converts typed letters to composing text. Without an engine, characters are
   * inserted directly.
   */
  engine?: { type: "rime"; schemaId: string };
  layout: { views: Record<string, KeyboardLayoutView> };
  behaviors: InputMethodBehaviors;
}

/** Optional behaviors that differ between input methods. A missing flag means false. */
export interface InputMethodBehaviors {
  /** Turns on shift at the beginning of a sentence. */
  autoCapitalize?: boolean;
  showCandidateInToolbar?: boolean;
  showCompositionInToolbar?: boolean;
  /** Shows the composing text in the toolbar only if there are no candidates. */
  compositionCandidateAdaptiveLayout?: boolean;
  textCarouselVariant?: "compact";
  spaceSelectsFirstCandidate?: boolean;
  /** Inserts a space after a word that the space bar commits. */
  spaceSelectsWithInsertSpace?: boolean;
  /** Inserts a space after a candidate, or the composing text in the toolbar, that the user taps. */
  selectCandidateWithInsertSpace?: boolean;
  /** Makes Return commit the composing text as displayed, not the typed digits. */
  returnCommitsPreedit?: boolean;
  /** Prevents Return from also performing its usual action when it commits a word. */
  disableReturnActionAfterCommit?: boolean;
  /** Whether the composing text appears in the text field while the user is typing. */
  showCompositionInline?: boolean;
  /**
   * Whether to insert the composing text as marked text. If false, the keyboard inserts ordinary
   * text and replaces it after each key press.
   */
  useMarkedTextForComposition?: boolean;
  /** Views in which pressing a key doesn't open a popup with the enlarged character. */
  disablePopupInViews?: string[];
  /**
   * Multi-tap: each further quick tap on a key replaces the typed character with the next one in
   * the key's `FlickSet`.
   */
  enableConsecutiveTap?: boolean;
  /** Views in which a quick swipe on a key types one of the characters in its `FlickSet`. */
  quickSwipeFlickViews?: string[];
}

export type KeyboardLayoutView = RowLayoutView | GridLayoutView;

interface BaseLayoutView {
  /** Gaps between the keys in points. If missing, the typing page uses its default gaps. */
  rowGap?: number;
  columnGap?: number;
  /** Long-press alternatives, keyed by the character that the key currently types. */
  longPress?: LongPressTable;
  /**
   * Whether characters from a long press or a flick are sent to the engine. If false, they are
   * inserted directly.
   */
  longPressVariantUsesRime?: boolean;
}

/** A layout with rows of equal height. Keys share the width of their row. */
export interface RowLayoutView extends BaseLayoutView {
  rows: KeyDefinition[][];
  /** Padding that vertically centres both lowercase and uppercase letters in their keys. */
  characterCasePadding?: CharacterCasePadding;
}

/** A layout whose keys are placed on a grid of equal columns and rows. */
export interface GridLayoutView extends BaseLayoutView {
  columnCount: number;
  rowCount: number;
  cells: GridKeyPlacement[];
  /** The keys' `FlickSet`s, keyed by the character that a tap on the key types. */
  flickPress?: Record<string, FlickSet>;
}

/** Position of a key in the grid. Columns and rows are numbered from 0. */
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
 * The characters of one key. A tap types `center`. A flick types the character in its direction.
 */
export interface FlickSet {
  center: KeyDefinition;
  left?: KeyDefinition;
  top?: KeyDefinition;
  right?: KeyDefinition;
  bottom?: KeyDefinition;
}

/**
 * A string defines a character key that types this text, or its uppercase form while shift is on.
 * In long-press menus and flicks, a string is typed unchanged.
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
  /** Depends on `type`: the text to type, the view to open, or a key code for the engine. */
  value?: string;
  /** Text on the key. By default, this is the key's value. */
  label?: string;
  /**
   * Text to type while shift is on. By default, this is the uppercase form of `value`. For keys
   * with a `label`, it is `value` itself.
   */
  uppercaseValue?: string;
  uppercaseLabel?: string;
  /** Smaller text below the label. */
  subtitle?: string;
  /** The key's relative width within its row. 1 by default. */
  flex?: number;
  /** Fixed width in points, regardless of the row's width. */
  width?: number;
  /**
   * For a spacer: the neighbouring key that is pressed when the user touches the spacer. Either
   * that key's value, or "backspace".
   */
  delegateKey?: string;
  /** Replaces this key while the user is composing a word. */
  compositionOverride?: KeyRecord;
  /**
   * Whether to block swiping to another keyboard page while this key is pressed. Only has an effect
   * in `quickSwipeFlickViews`, where character keys always block it.
   */
  lockSwipeWhilePressed?: boolean;
  props?: KeyProps;
}

export interface KeyProps {
  labelStyle?: { fontSize?: number; transform?: { translateY: number }[] };
  /** Height of the icon in points. */
  iconSize?: number;
  /**
   * Whether to insert the value directly instead of sending it to the engine. Any composing text is
   * committed first.
   */
  directInsert?: boolean;
  /** Like `directInsert`, but only while shift is on. */
  directInsertWhenUppercase?: boolean;
  /** Symbols to display in the composer panel while there is no composing text. */
  symbols?: string[];
  composingLabel?: string;
}
