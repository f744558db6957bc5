import { darwinEventBusService } from "../../../foundation/darwinEventBusService";
import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import { withRetries } from "../../../foundation/tasks/withRetries";
import { resetKeyboardSettingsState } from "../../../input-methods/settings/keyboardSettingsState";
import { inputMethodSuggestService } from "../../../keyboard-engine/composition/suggest/inputMethodSuggestService";
import { transcriptTrackerService } from "../../../keyboard-engine/transcript/transcriptTrackerService";
import { userInfoActions, useUserInfoState } from "../../../services/account/userInfoState";
import { clientSettingsService } from "../../../services/api/clientSettings/ClientSettingsService";
import { createAuthGuard, onAuthChange } from "../../../services/auth/authChanges";
import { DEBUG_FILE_NAMES, debugFileService } from "../../../services/debugLog/debugFileService";
import { deleteKeyboardInputContext } from "../../../services/voice/keyboardInputContext";

/**
 * People sign out in the main app, and the hidden keyboard goes on living: the
 * next one must not take back, send again or be offered what they have written, nor
 * see their keyboards.
 */
export function resetOnAuthChange(): void {
  darwinEventBusService.addListener("onUserInfoUpdate", userInfoActions.getUserInfo);
  onAuthChange(() => {
    transcriptTrackerService.clearHistory();
    inputMethodSuggestService.clearSuggestions();
    resetKeyboardSettingsState();
    // The main app has removed these. The keyboard may have written them since: it hears of it later.
    if (useUserInfoState.getState().auth) return;
    const isSameAuth = createAuthGuard();
    fireAndForget(withRetries(async () => isSameAuth() && deleteKeyboardInputContext()));
    fireAndForget(withRetries(async () => isSameAuth() && clientSettingsService.clearAll()));
    fireAndForget(debugFileService.clearLog(DEBUG_FILE_NAMES.RECORDING_LOG));
  });
}
