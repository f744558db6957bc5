import {
  VoiceRecorderStatusEnum,
  VoiceSessionModeEnum,
} from "../../foundation/native/stored/voiceEnums";
import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import { type Dictation, useDictation } from "../../services/voice/dictation";
import { voiceRecorderService } from "../../services/voice/voiceRecorderService";
import { getContextSnapshot } from "../host/contextSnapshot";
import { useTrackedTranscriptState } from "./trackedTranscriptState";
import { transcriptTrackerService } from "./transcriptTrackerService";

const { ERROR, SUCCESS } = VoiceRecorderStatusEnum;

/** A rewrite shows its progress only if the old text has at least this many characters. */
const MIN_LENGTH_TO_SHOW_PROGRESS = 50;

/**
 * Inserts each transcript into the host app's text field when it arrives. Returns a function that
 * unsubscribes.
 */
export const subscribeToRefinedTexts = (): (() => void) =>
  // Subscribe to the store directly instead of using a hook, so that the text is inserted before
  // React re-renders.
  useDictation.subscribe((current, previous) => {
    if (current.status !== SUCCESS || previous.status === SUCCESS || !current.refinedText) return;
    fireAndForget(insertRefinedText(current, current.refinedText, previous.status === ERROR));
  });

async function insertRefinedText(
  { audioId, sessionMode, field }: Dictation,
  text: string,
  isRetry: boolean,
): Promise<void> {
  const textToReplace = sessionMode === VoiceSessionModeEnum.COMMAND && field?.selectedText;
  let isInserted = textToReplace ? await replaceSelectedText(textToReplace, text, field) : false;
  // If the text to rewrite can't be found, insert the result at the caret only if the user has
  // tapped "Retry".
  if (!isInserted && (!textToReplace || isRetry)) {
    isInserted = await transcriptTrackerService.insertText(text, field);
  }
  if (!isInserted) voiceRecorderService.handleInsertionFailure(audioId, text);
}

async function replaceSelectedText(
  oldText: string,
  newText: string,
  field: Dictation["field"],
): Promise<boolean> {
  useTrackedTranscriptState.setState({
    isRewriting: oldText.length >= MIN_LENGTH_TO_SHOW_PROGRESS,
  });
  const isReplaced = await transcriptTrackerService.replaceText(
    oldText,
    newText,
    field && getContextSnapshot(field),
  );
  useTrackedTranscriptState.setState({ isRewriting: false });
  return isReplaced;
}
