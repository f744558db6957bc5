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

/** From this length on a rewrite takes long enough to show that it runs. */
const MIN_LENGTH_TO_SHOW_PROGRESS = 50;

/** Writes each text into the host's field as it comes. Returns how to stop. */
export const subscribeToRefinedTexts = (): (() => void) =>
  // Not by way of a render: it is on its way to the host before anything is drawn.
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
  // A rewrite that finds its place no more goes to the caret only when somebody wants it there.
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
