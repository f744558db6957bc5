import { useEffect } from "react";
import { StyleSheet, View } from "react-native";
import { IS_TALVORAN_DEBUG } from "../../../foundation/configConstants";
import {
  VoiceRecorderStatusEnum,
  VoiceSessionModeEnum,
} from "../../../foundation/native/stored/voiceEnums";
import {
  fadeControls,
  useIsDictationShown,
} from "../../../keyboard-engine/recording/voiceAnimations";
import { useIsDictationActive } from "../../../services/voice/dictation";
import { useVoiceRecorderState } from "../../../services/voice/voiceRecorderStore";
import { KeyboardDebugPanel } from "../debug/KeyboardDebugPanel";
import { useGestureInfoState } from "../shell/gestureInfo";
import { RecordingCancelButton } from "./RecordingCancelButton";
import { RewriteButton } from "./rewrite/RewriteButton";
import { RewritePanel } from "./rewrite/RewritePanel";
import { SymbolBubbleLayer } from "./symbolBubble/SymbolBubbleLayer";
import { VoiceMainArea } from "./VoiceMainArea";

/** Page for dictation, translation and rewriting. */
export function VoicePage() {
  const width = useGestureInfoState((state) => state.containerWidth);
  const isRewriting = useIsDictationActive(VoiceSessionModeEnum.COMMAND);
  const isProcessing = useVoiceRecorderState(
    ({ status }) => status === VoiceRecorderStatusEnum.PROCESSING,
  );
  const isDictationShown = useIsDictationShown();
  // Run this effect in the page component. Unmounting the page stops the animation halfway, and
  // remounting runs the effect again.
  useEffect(() => fadeControls(isDictationShown ? 0 : 1), [isDictationShown]);
  return (
    <View pointerEvents="box-none" style={[styles.page, { width }]}>
      {isRewriting && !isProcessing ? <RewritePanel /> : <VoiceMainArea />}
      <RewriteButton />
      <RecordingCancelButton />
      <SymbolBubbleLayer />
      {IS_TALVORAN_DEBUG && <KeyboardDebugPanel />}
    </View>
  );
}

const styles = StyleSheet.create({ page: { height: "100%" } });
