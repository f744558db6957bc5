import { useCallback } from "react";
import { useKeyboardContext } from "../../../../keyboard-engine/keyboardContext";
import {
  InteractionModeEnum,
  TranscriptionModeEnum,
  useSpeechModeState,
} from "../../../../keyboard-engine/speechModeState";
import { voiceTooltipStore } from "../../../../keyboard-engine/voiceTooltipState";
import { VoiceRecorderStatusEnum } from "../../../../services/voice/voiceEnums";
import { useVoiceRecorderState } from "../../../../services/voice/voiceRecorderStore";
import { useSelectModeContext } from "../selectMode";
import { useSymbolBubbleStore } from "../symbolBubble";
import { useLatestRef } from "../useLatestRef";

const { STARTING, RECORDING, PROCESSING } = VoiceRecorderStatusEnum;
const BUSY: VoiceRecorderStatusEnum[] = [STARTING, RECORDING, PROCESSING];

/**
 * Tells at the time of the call whether something needs the page in view. It
 * reads the stores itself, so that none of their changes draws the pages anew.
 */
export function usePagingBlock(): () => boolean {
  const isSelectModeShown = useLatestRef(useSelectModeContext().isShow);
  const isSelfApp = useLatestRef(useKeyboardContext().isSelfApp);
  return useCallback(
    () =>
      isSelectModeShown.current ||
      useSymbolBubbleStore.getState().visible ||
      BUSY.includes(useVoiceRecorderState.getState().status) ||
      isSpeechModeChosen() ||
      (isSelfApp.current && isStartTipShown()),
    [isSelectModeShown, isSelfApp],
  );
}

function isSpeechModeChosen(): boolean {
  const { transcriptionMode, interactionMode } = useSpeechModeState.getState();
  return (
    transcriptionMode !== TranscriptionModeEnum.DICTATION ||
    interactionMode !== InteractionModeEnum.IDLE
  );
}

function isStartTipShown(): boolean {
  const tips = voiceTooltipStore.getState();
  return (
    tips.startDictationTipVisible ||
    tips.startEditDictationTipVisible ||
    tips.startEditSelectedTipVisible ||
    tips.startTranslationTipVisible
  );
}
