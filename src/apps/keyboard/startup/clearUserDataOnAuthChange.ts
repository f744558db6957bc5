import { darwinEventBusService } from "../../../foundation/darwinEventBusService";
import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import { withRetries } from "../../../foundation/tasks/withRetries";
import { resetKeyboardSettingsState } from "../../../input-methods/settings/keyboardSettingsState";
import { inputMethodSuggestService } from "../../../keyboard-engine/composition/suggest/inputMethodSuggestService";
import { transcriptTrackerService } from "../../../keyboard-engine/transcript/transcriptTrackerService";
import { userInfoActions, useUserInfoState } from "../../../services/account/userInfoState";
import { clientSettingsService } from "../../../services/api/clientSettings/ClientSettingsService";
import { createSameAuthCheck, onAuthChange } from "../../../services/auth/authChanges";
import { DEBUG_FILE_NAMES, debugFileService } from "../../../services/debugLog/debugFileService";
import { deleteKeyboardInputContext } from "../../../services/voice/keyboardInputContext";

/**
 * Clears the user's data after every sign-in and sign-out, because the keyboard's process keeps
 * running when the user changes in the main app. The next user must not be able to undo or redo the
 * previous user's dictations, get suggestions for that user's words or see that user's keyboards.
 */
export function clearUserDataOnAuthChange(): void {
  darwinEventBusService.addListener("onUserInfoUpdate", userInfoActions.getUserInfo);
  onAuthChange(() => {
    transcriptTrackerService.clearUndoHistory();
    inputMethodSuggestService.clearSuggestions();
    resetKeyboardSettingsState();
    // The main app deletes this data at sign-out, but the keyboard may have stored it again before
    // it was notified of the sign-out.
    if (useUserInfoState.getState().auth) return;
    const isSameAuth = createSameAuthCheck();
    fireAndForget(withRetries(async () => isSameAuth() && deleteKeyboardInputContext()));
    fireAndForget(withRetries(async () => isSameAuth() && clientSettingsService.clearAll()));
    fireAndForget(debugFileService.clearLog(DEBUG_FILE_NAMES.RECORDING_LOG));
  });
}
