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
import { SetupIncomplete } from "./SetupIncomplete";

/** The system's page may take a moment to cover the app, which is "active" until then. */
const BEFORE_RETURN = 100;
const BEFORE_NEW_START = 200;

/**
 * Gives what opens the system's list of keyboards, with a hint lying over it.
 * Whoever comes back without having switched Talvoran on is told so.
 */
export function useKeyboardSetup(onReturn: () => void): () => void {
  const latest = useLatestRef(onReturn);
  const visit = useMemo(() => new SettingsVisit(() => latest.current()), [latest]);
  useEffect(() => {
    const subscription = AppState.addEventListener("change", (state) => {
      if (state === "active") fireAndForget(visit.comeBack());
    });
    return () => subscription.remove();
  }, [visit]);
  return visit.begin;
}

class SettingsVisit {
  #isAway = false;
  #isBackEarly = false;

  constructor(private readonly onReturn: () => void) {}

  readonly begin = (): void => {
    this.#isBackEarly = false;
    runWithErrorToast(this.#openSettings());
  };

  async #openSettings(): Promise<void> {
    await openKeyboardSettings();
    // When the user was back before the hint was open, it lies over this app and pauses its timers.
    if (!this.#isBackEarly) await promiseDelay(BEFORE_RETURN);
    this.#isAway = true;
    if (this.#isBackEarly) fireAndForget(this.comeBack());
  }

  async comeBack(): Promise<void> {
    this.#isBackEarly = !this.#isAway;
    if (!this.#isAway) return;
    this.#isAway = false;
    await AppHelperModule.closeOverlayActivity().catch(() => {});
    await promiseDelay(BEFORE_NEW_START);
    this.onReturn();
    if (await keyboardStatusService.isKeyboardEnabled()) return;
    GlobalActionSheet.show({
      containerClassName: "rounded-t-[38px] px-6",
      render: ({ close }) => (
        <SetupIncomplete
          onPress={() => {
            this.begin();
            close();
          }}
        />
      ),
    });
  }
}

async function openKeyboardSettings(): Promise<void> {
  await permissionInfoActions.requestKeyboardPermission();
  try {
    await AppHelperModule.openOverlayActivity("floating", { type: "setup-keyboard" });
  } catch (error) {
    // People find the switch without the hint, too.
    reportFailure("The hint over the settings cannot be shown:", error);
  }
}
