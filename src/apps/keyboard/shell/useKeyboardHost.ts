import { useCallback, useEffect, useMemo, useRef, useState } from "react";
import { Appearance } from "react-native";
import { TALVORAN_APP_ID } from "../../../foundation/configConstants";
import { darwinEventBusService } from "../../../foundation/darwinEventBusService";
import { reportFailure } from "../../../foundation/errorReporting";
import type { KeyboardVisibilityEvent } from "../../../foundation/native/KeyboardServiceModule";
import { IS_IOS } from "../../../foundation/platformConstants";
import { mainAppStateActions } from "../../../foundation/state/mainAppState";
import { debounce } from "../../../foundation/tasks/debounce";
import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import type {
  InputContextValue,
  KeyboardContextValue,
} from "../../../keyboard-engine/host/keyboardContext";
import { keyboardInputService } from "../../../keyboard-engine/host/keyboardInputService";
import { hideNotice } from "../../../keyboard-engine/notices/notice";
import { abandonRecording } from "../../../keyboard-engine/recording/voiceControls";
import { isDictationActive } from "../../../services/voice/dictation";
import { useLatestRef } from "../../../ui/hooks/useLatestRef";
import { type ColorScheme, getColorSchemeName } from "../../../ui/theme/useTheme";

export interface KeyboardHostOptions {
  /** Events for another keyboard are not ours. */
  keyboardId: string;
  hostAppBundleId: string;
  returnType: number;
  colorMode?: ColorScheme;
}

interface KeyboardHost {
  /** Counts the showings; 0 while the keyboard is hidden. */
  showing: number;
  colorMode: ColorScheme;
  keyboard: KeyboardContextValue;
  input: InputContextValue;
}

/** How long the main app has to say that it has come to the front. */
const WAIT_FOR_MAIN_APP = 1000;
const TEXT_CHECK_DELAY = 100;
const TEXT_CHECK_INTERVAL = 1000;

/** Outlives the root: a keyboard that is made anew starts in the colours that it had. */
let lastScheme = getColorSchemeName(Appearance.getColorScheme(), "system");

/** What the keyboard knows of the app and the field that it writes into. */
export function useKeyboardHost(options: KeyboardHostOptions): KeyboardHost {
  const { keyboardId } = options;
  const { showing, isShown, show: setShown, hide } = useShowing(options.hostAppBundleId);
  const [hostAppBundleId, setHost] = useState(options.hostAppBundleId);
  const [returnType, setReturnType] = useState(options.returnType);
  const { colorMode, askForColors } = useColorMode(options.colorMode);
  const [isReady, setReady] = useState(options.hostAppBundleId !== "");
  const latestHost = useLatestRef(hostAppBundleId);
  const { input, askForField } = useHostField(showing !== 0, isShown, setReturnType);

  useEffect(() => {
    // What is known now settles the host: ids that later events bring do not change that.
    const probe = createHostProbe(latestHost.current !== "", {
      onSelfApp: () => setHost(TALVORAN_APP_ID),
      onReady: () => setReady(true),
    });
    fireAndForget(probe.run());
    // Quick people leave a field before its keyboard is drawn.
    if (keyboardInputService.isHidden) hide();
    const isOurs = (event: KeyboardVisibilityEvent) => event.keyboardId === keyboardId;
    const show = (event: KeyboardVisibilityEvent) => {
      setShown(event.hostAppBundleId);
      if (event.hostAppBundleId) setHost(event.hostAppBundleId);
      setReturnType((current) => event.returnType ?? current);
    };
    const subscriptions = [
      keyboardInputService.addListener("onKeyboardWillShow", (event) => {
        if (isOurs(event)) show(event);
      }),
      keyboardInputService.addListener("onKeyboardDidShow", (event) => {
        if (!isOurs(event)) return;
        show(event);
        fireAndForget(askForColors());
        fireAndForget(askForField());
        fireAndForget(probe.run());
      }),
      keyboardInputService.addListener("onKeyboardWillHide", (event) => {
        if (isOurs(event)) hide();
      }),
      keyboardInputService.addListener("onKeyboardDidHide", (event) => {
        if (isOurs(event)) hide();
      }),
    ];
    return () => {
      probe.end();
      for (const subscription of subscriptions) subscription.remove();
    };
  }, [keyboardId, askForColors, askForField, latestHost, setShown, hide]);

  const isSelfApp = hostAppBundleId === TALVORAN_APP_ID;
  const keyboard = useMemo(
    () => ({ isReady, isSelfApp, keyboardId, hostAppBundleId, returnType }),
    [isReady, isSelfApp, keyboardId, hostAppBundleId, returnType],
  );
  return { showing, colorMode, keyboard, input };
}

/** Each showing is a new one, also where the last one's end and its beginning come together. */
function useShowing(host: string) {
  const last = useRef({ count: 1, isOver: false, host });
  const [showing, setShowing] = useState(1);
  const hide = useCallback(() => {
    if (last.current.isOver) return;
    last.current.isOver = true;
    setShowing(0);
    leaveField();
  }, []);
  const show = useCallback(
    (host = "") => {
      const { current } = last;
      // Some phones go from one app straight to the next.
      if (host && current.host && host !== current.host) hide();
      if (current.isOver) setShowing(++current.count);
      current.isOver = false;
      current.host = host || current.host;
    },
    [hide],
  );
  const isShown = useCallback(() => !last.current.isOver, []);
  return { showing, isShown, show, hide };
}

/** Nobody may be heard unseen, and what was said of this field is no news in the next one. */
function leaveField(): void {
  hideNotice();
  // On iOS it may have gone to the main app, to record there.
  if (!IS_IOS || isDictationActive()) fireAndForget(abandonRecording());
}

/** The phone's scheme as the input method reports it, which the system's own setting may not tell. */
function useColorMode(initial?: ColorScheme) {
  const [colorMode, setColorMode] = useState(initial ?? lastScheme);
  const askForColors = useCallback(async () => {
    const isDark = await keyboardInputService.hasDarkColorScheme().catch(() => null);
    if (isDark === null) return;
    lastScheme = isDark ? "dark" : "light";
    setColorMode(lastScheme);
  }, []);
  useEffect(() => {
    fireAndForget(askForColors());
    const subscription = Appearance.addChangeListener(() => fireAndForget(askForColors()));
    return () => subscription.remove();
  }, [askForColors]);
  return { colorMode, askForColors };
}

/** A host without an id may be our own main app: that one answers on the bus. */
function createHostProbe(isKnown: boolean, on: { onSelfApp(): void; onReady(): void }) {
  let isWanted = true;
  let stopWaiting = () => {};
  return {
    async run() {
      if (isKnown) {
        on.onReady();
        return;
      }
      const { success } = await darwinEventBusService.pingApp("main");
      const isActive = success && (await isMainAppActive());
      if (!isWanted) return;
      if (isActive) on.onSelfApp();
      stopWaiting();
      const activation = darwinEventBusService.addListener("onAppDidActive", on.onSelfApp);
      const timer = setTimeout(activation, WAIT_FOR_MAIN_APP);
      stopWaiting = () => {
        clearTimeout(timer);
        activation.remove();
      };
      on.onReady();
    },
    end() {
      isWanted = false;
      stopWaiting();
    },
  };
}

async function isMainAppActive(): Promise<boolean> {
  const state = await mainAppStateActions.syncMainAppState().catch(() => null);
  return state?.status === "active";
}

/** Follows the field while the keyboard shows; hidden, the last values stay. */
function useHostField(
  isVisible: boolean,
  isShown: () => boolean,
  setReturnType: (returnType: number) => void,
) {
  const [selectedText, setSelectedText] = useState("");
  const [hasText, setHasText] = useState(false);

  const checkText = useCallback(async () => {
    try {
      setHasText(await keyboardInputService.hasInputText());
    } catch (error) {
      // A field that was left meanwhile has nothing to tell.
      if (isShown()) reportFailure("AppProvider input check failed:", error);
    }
  }, [isShown]);

  /** Another field reports nothing until it changes. */
  const askForField = useCallback(async () => {
    fireAndForget(checkText());
    setSelectedText(await keyboardInputService.getSelectedText().catch(() => ""));
  }, [checkText]);

  useEffect(() => {
    fireAndForget(askForField());
    keyboardInputService.getReturnType().then(setReturnType, (error) => {
      if (isShown()) reportFailure("AppProvider return type check failed:", error);
    });
  }, [askForField, isShown, setReturnType]);

  useEffect(() => {
    if (!isVisible) return;
    const checkSoon = atOnceAndAfter(() => fireAndForget(checkText()), TEXT_CHECK_DELAY);
    const onText = debounce((event: { returnType?: number; selectedText?: string }) => {
      if (typeof event.returnType === "number") setReturnType(event.returnType);
      setSelectedText(event.selectedText ?? "");
      checkSoon();
    }, TEXT_CHECK_DELAY);
    const text = keyboardInputService.addListener("onTextDidChange", onText);
    // What waits was told of the field before.
    const next = keyboardInputService.addListener("onKeyboardWillShow", onText.cancel);
    const action = keyboardInputService.addListener("onKeyboardAction", () => {
      setSelectedText("");
      checkSoon();
    });
    const timer = setInterval(checkSoon, TEXT_CHECK_INTERVAL);
    return () => {
      text.remove();
      next.remove();
      action.remove();
      clearInterval(timer);
      onText.cancel();
      checkSoon.cancel();
    };
  }, [isVisible, checkText, setReturnType]);

  const input = useMemo<InputContextValue>(
    () => ({ selectedText, hasText }),
    [selectedText, hasText],
  );
  return { input, askForField };
}

/** Runs for the first call of a burst, and once more when others have followed it. */
function atOnceAndAfter(run: () => void, quiet: number) {
  let isBurst = false;
  let hasMore = false;
  const end = debounce(() => {
    isBurst = false;
    if (!hasMore) return;
    hasMore = false;
    run();
  }, quiet);
  const call = () => {
    if (isBurst) hasMore = true;
    else run();
    isBurst = true;
    end();
  };
  return Object.assign(call, { cancel: end.cancel });
}
