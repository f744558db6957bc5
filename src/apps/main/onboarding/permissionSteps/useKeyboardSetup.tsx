import { useEffect, useMemo } from "react";
import { AppState } from "react-native";
import { reportFailure } from "../../../../foundation/errorReporting";
import { keyboardStatusService } from "../../../../foundation/keyboardStatusService";
import { AppHelperModule } from "../../../../foundation/native/AppHelperModule";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { promiseDelay } from "../../../../foundation/tasks/promiseDelay";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";
import { GlobalActionSheet } from "../../../../ui/overlays/GlobalActionSheet";
import { runWithErrorToast } from "../../../../ui/overlays/runWithErrorToast";
import { permissionInfoActions } from "../permissions/permissionInfoActions";
import { SetupIncompleteSheet } from "./SetupIncompleteSheet";

/**
 * How long the system settings may take to cover the app. Until then, `AppState` is still "active".
 */
const SETTINGS_OPEN_DELAY_MS = 100;
const VIDEO_RESTART_DELAY_MS = 200;

/**
 * Returns a function that opens the system's keyboard settings with a hint on top. If the user
 * returns without having enabled Talvoran, a sheet offers to open the settings again.
 */
export function useKeyboardSetup(onReturn: () => void): () => void {
  const latestOnReturn = useLatestRef(onReturn);
  const settingsVisit = useMemo(
    () => new KeyboardSettingsVisit(() => latestOnReturn.current()),
    [latestOnReturn],
  );
  useEffect(() => {
    const subscription = AppState.addEventListener("change", (state) => {
      if (state === "active") fireAndForget(settingsVisit.handleReturnToApp());
    });
    return () => subscription.remove();
  }, [settingsVisit]);
  return settingsVisit.openSettings;
}

class KeyboardSettingsVisit {
  #isInSettings = false;
  #hasReturnedEarly = false;

  constructor(private readonly onReturn: () => void) {}

  readonly openSettings = (): void => {
    this.#hasReturnedEarly = false;
    runWithErrorToast(this.#openSettingsWithHint());
  };

  async #openSettingsWithHint(): Promise<void> {
    await openKeyboardSettingsWithHint();
    // Skip the delay if the user returned before the hint was open. The hint then covers this app
    // and pauses its timers, so the delay would never end.
    if (!this.#hasReturnedEarly) await promiseDelay(SETTINGS_OPEN_DELAY_MS);
    this.#isInSettings = true;
    if (this.#hasReturnedEarly) fireAndForget(this.handleReturnToApp());
  }

  async handleReturnToApp(): Promise<void> {
    this.#hasReturnedEarly = !this.#isInSettings;
    if (!this.#isInSettings) return;
    this.#isInSettings = false;
    await AppHelperModule.closeOverlayActivity().catch(() => {});
    await promiseDelay(VIDEO_RESTART_DELAY_MS);
    this.onReturn();
    if (await keyboardStatusService.isKeyboardEnabled()) return;
    GlobalActionSheet.show({
      containerClassName: "rounded-t-[38px] px-6",
      render: ({ close }) => (
        <SetupIncompleteSheet
          onPress={() => {
            this.openSettings();
            close();
          }}
        />
      ),
    });
  }
}

async function openKeyboardSettingsWithHint(): Promise<void> {
  await permissionInfoActions.requestKeyboardPermission();
  try {
    await AppHelperModule.openOverlayActivity("floating", { type: "setup-keyboard" });
  } catch (error) {
    // The user can enable the keyboard even without the hint.
    reportFailure("The hint over the keyboard settings couldn't be displayed:", error);
  }
}
