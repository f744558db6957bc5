import { useEffect, useRef } from "react";
import { ScrollView, StyleSheet } from "react-native";
import { inputMethodEngineService } from "../../../../keyboard-engine/composition/inputMethodEngineService";
import { useInputMethodEngineState } from "../../../../keyboard-engine/composition/inputMethodEngineState";
import { Text } from "../../../../ui/controls/Text";
import { useKeyboardColors } from "../../keyboardColors";
import { KeyboardPressable } from "../../shell/KeyboardPressable";
import { enqueueTyping } from "../enqueueTyping";
import { useInputMethodInfoState } from "../inputMethodInfo";
import { KEY_BORDER_RADIUS } from "../keys/KeyCell";
import { insertTextWithoutComposing } from "../keys/resolveKey";
import { TouchTargetList } from "../touches/TouchTargetList";
import { useTouchTarget } from "../touches/useTouchTarget";
import { parseSyllables } from "./parseSyllables";

/**
 * Column next to the keys of the Chinese nine-key layout. It lists the possible syllables while the
 * user is composing a word, and symbols at other times.
 */
export function ComposerPanel() {
  const cell = useInputMethodInfoState((state) =>
    state.getCells().find(({ key }) => key.type === "composerPanel"),
  );
  const isCursorMoving = useInputMethodInfoState((state) => state.isCursorMoving);
  const composerSplits = useInputMethodEngineState((state) =>
    state.isComposing ? state.composerSplits : "",
  );
  const { composerBackground } = useKeyboardColors();
  const scrollViewRef = useRef<ScrollView>(null);
  // Scrolls back to the top when the list changes.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the dependencies only determine when the effect runs
  useEffect(
    () => scrollViewRef.current?.scrollTo({ y: 0, animated: false }),
    [cell, composerSplits],
  );
  if (!cell) return null;
  const { x, y, width, height } = cell.layout;
  const syllables = parseSyllables(composerSplits);
  const { symbols = [] } = cell.key.props ?? {};
  return (
    <TouchTargetList
      style={[
        styles.column,
        { left: x, top: y, width, height, backgroundColor: composerBackground },
      ]}
    >
      <ScrollView
        ref={scrollViewRef}
        keyboardShouldPersistTaps="always"
        showsVerticalScrollIndicator={false}
      >
        {!isCursorMoving &&
          (syllables.length > 0
            ? syllables.map((syllable) => (
                <ComposerButton
                  key={syllable}
                  text={syllable}
                  onSelect={() => inputMethodEngineService.confirmT9Syllable(syllable)}
                />
              ))
            : symbols.map((symbol) => (
                <ComposerButton
                  key={symbol}
                  text={symbol}
                  onSelect={() => insertTextWithoutComposing(symbol)}
                />
              )))}
      </ScrollView>
    </TouchTargetList>
  );
}

function ComposerButton({ text, onSelect }: { text: string; onSelect(): Promise<void> }) {
  const { text: color, border, pressedComposerItem } = useKeyboardColors();
  const targetProps = useTouchTarget(() => enqueueTyping(onSelect));
  return (
    <KeyboardPressable
      role="button"
      {...targetProps}
      style={({ pressed }) => [
        styles.button,
        { borderBottomColor: border },
        pressed && { backgroundColor: pressedComposerItem },
      ]}
    >
      <Text numberOfLines={1} style={[styles.text, { color }]}>
        {text}
      </Text>
    </KeyboardPressable>
  );
}

const styles = StyleSheet.create({
  column: { position: "absolute", borderRadius: KEY_BORDER_RADIUS, overflow: "hidden" },
  button: { height: 38, alignItems: "center", justifyContent: "center", borderBottomWidth: 1 },
  text: { fontSize: 19 },
});
