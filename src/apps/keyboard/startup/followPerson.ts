import { darwinEventBusService } from "../../../foundation/darwinEventBusService";
import { inputMethodSuggestService } from "../../../keyboard-engine/composition/suggest/inputMethodSuggestService";
import { trackedTranscriptActions } from "../../../keyboard-engine/transcript/trackedTranscriptActions";
import { userInfoActions } from "../../../services/account/userInfoState";
import { onPersonChange } from "../../../services/person/personChanges";

/**
 * People sign out in the main app, and the hidden keyboard goes on living: the
 * next one must not take back, send again or be offered what they have written.
 */
export function followPerson(): void {
  darwinEventBusService.addListener("onUserInfoUpdate", userInfoActions.getUserInfo);
  onPersonChange(() => {
    trackedTranscriptActions.resetTrackedTranscript();
    inputMethodSuggestService.forget();
  });
}
