import type { KeyboardAppEntry } from "../../../../foundation/native/stored/KeyboardSettings";
import { useKeyboardSettingsState } from "../../../../input-methods/settings/keyboardSettingsState";
import { InputMethodPage } from "../../typing/InputMethodPage";
import { VoicePage } from "../../voice/VoicePage";
import { useGestureInfoState } from "../gestureInfo";
import { KeyboardPager } from "./KeyboardPager";

/**
 * Renders one page for each of the user's keyboards. The keyboard always opens with the voice page.
 */
export function KeyboardPages() {
  const entries = useKeyboardSettingsState((state) => state.entries);
  const width = useGestureInfoState((state) => state.containerWidth);
  const voiceIndex = entries.map(({ type }) => type).lastIndexOf("voice");
  return (
    <KeyboardPager
      // Remount the pager if the number of pages or the position of the voice page changes.
      key={`${entries.length} ${voiceIndex}`}
      pages={entries.map(renderPage)}
      initialPage={voiceIndex}
      width={width}
    />
  );
}

function renderPage(entry: KeyboardAppEntry) {
  if (entry.type === "voice") return <VoicePage key="voice" />;
  return <InputMethodPage key={`ime-${entry.locale}-${entry.input_method}`} entry={entry} />;
}
