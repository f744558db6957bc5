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
import { cancelDictationOnKeyboardHide } from "../../../keyboard-engine/recording/voiceControls";
import { isDictationActive } from "../../../services/voice/dictation";
import { useLatestRef } from "../../../ui/hooks/useLatestRef";
import { type ColorScheme, getColorSchemeName } from "../../../ui/theme/useTheme";

export interface KeyboardHostOptions {
  /** ID of this keyboard. Events for other keyboards are ignored. */
  keyboardId: string;
  hostAppBundleId: string;
  returnType: number;
  colorMode?: ColorScheme;
}

interface KeyboardHost {
  /** Number of times that the keyboard has appeared, or 0 while it is hidden. */
  showId: number;
  colorMode: ColorScheme;
  keyboard: KeyboardContextValue;
  input: InputContextValue;
}

/** How long to wait for the main app to report that it is in the foreground. */
const MAIN_APP_ACTIVATION_TIMEOUT_MS = 1000;
const TEXT_CHECK_DELAY_MS = 100;
const TEXT_CHECK_INTERVAL_MS = 1000;

/**
 * Last known colour scheme. It is stored outside the component, so that a new root view can use it
 * immediately.
 */
let lastColorScheme = getColorSchemeName(Appearance.getColorScheme(), "system");

/** Returns whether the keyboard is visible, and the state of the host app and its text field. */
export function useKeyboardHost(options: KeyboardHostOptions): KeyboardHost {
  const { keyboardId } = options;
  const { showId, getIsVisible, show, hide } = useKeyboardVisibility(options.hostAppBundleId);
  const [hostAppBundleId, setHostAppBundleId] = useState(options.hostAppBundleId);
  const [returnType, setReturnType] = useState(options.returnType);
  const { colorMode, refreshColorMode } = useColorMode(options.colorMode);
  const [isReady, setReady] = useState(options.hostAppBundleId !== "");
  const latestHostAppBundleId = useLatestRef(hostAppBundleId);
  const { input, refreshInput } = useHostFieldState(showId !== 0, getIsVisible, setReturnType);

  useEffect(() => {
    // Detect the main app only if the host app's ID is still unknown at this point.
    const selfAppDetector = createSelfAppDetector(latestHostAppBundleId.current !== "", {
      onSelfApp: () => setHostAppBundleId(TALVORAN_APP_ID),
      onReady: () => setReady(true),
    });
    fireAndForget(selfAppDetector.detect());
    // Hide the keyboard now if the user left the field before it rendered, because the hide event
    // has already been sent.
    if (keyboardInputService.isKeyboardHidden) hide();
    const isForThisKeyboard = (event: KeyboardVisibilityEvent) => event.keyboardId === keyboardId;
    const handleShowEvent = (event: KeyboardVisibilityEvent) => {
      show(event.hostAppBundleId);
      if (event.hostAppBundleId) setHostAppBundleId(event.hostAppBundleId);
      setReturnType((current) => event.returnType ?? current);
    };
    const subscriptions = [
      keyboardInputService.addListener("onKeyboardWillShow", (event) => {
        if (isForThisKeyboard(event)) handleShowEvent(event);
      }),
      keyboardInputService.addListener("onKeyboardDidShow", (event) => {
        if (!isForThisKeyboard(event)) return;
        handleShowEvent(event);
        fireAndForget(refreshColorMode());
        fireAndForget(refreshInput());
        fireAndForget(selfAppDetector.detect());
      }),
      keyboardInputService.addListener("onKeyboardWillHide", (event) => {
        if (isForThisKeyboard(event)) hide();
      }),
      keyboardInputService.addListener("onKeyboardDidHide", (event) => {
        if (isForThisKeyboard(event)) hide();
      }),
    ];
    return () => {
      selfAppDetector.stop();
      for (const subscription of subscriptions) subscription.remove();
    };
  }, [keyboardId, refreshColorMode, refreshInput, latestHostAppBundleId, show, hide]);

  const isSelfApp = hostAppBundleId === TALVORAN_APP_ID;
  const keyboard = useMemo(
    () => ({ isReady, isSelfApp, keyboardId, hostAppBundleId, returnType }),
    [isReady, isSelfApp, keyboardId, hostAppBundleId, returnType],
  );
  return { showId, colorMode, keyboard, input };
}

/**
 * Changes `showId` each time the keyboard appears, even if React batches the hide and show events.
 */
function useKeyboardVisibility(hostAppBundleId: string) {
  const visibilityRef = useRef({ showCount: 1, isHidden: false, hostAppBundleId });
  const [showId, setShowId] = useState(1);
  const hide = useCallback(() => {
    if (visibilityRef.current.isHidden) return;
    visibilityRef.current.isHidden = true;
    setShowId(0);
    cleanUpAfterKeyboardHide();
  }, []);
  const show = useCallback(
    (hostAppBundleId = "") => {
      const { current } = visibilityRef;
      // Some devices send no hide event when the user switches from one app directly to another.
      if (hostAppBundleId && current.hostAppBundleId && hostAppBundleId !== current.hostAppBundleId)
        hide();
      if (current.isHidden) setShowId(++current.showCount);
      current.isHidden = false;
      current.hostAppBundleId = hostAppBundleId || current.hostAppBundleId;
    },
    [hide],
  );
  const getIsVisible = useCallback(() => !visibilityRef.current.isHidden, []);
  return { showId, getIsVisible, show, hide };
}

/**
 * Cancels the recording, because the keyboard must never record while it is hidden. Also closes the
 * current notice, because it refers to the previous field.
 */
function cleanUpAfterKeyboardHide(): void {
  hideNotice();
  // On iOS, the keyboard also hides when it opens the main app to record there. That recording must
  // continue. It isn't active in the keyboard yet.
  if (!IS_IOS || isDictationActive()) fireAndForget(cancelDictationOnKeyboardHide());
}

/**
 * Returns the colour scheme that the native input method reports, because `Appearance` may differ
 * from it.
 */
function useColorMode(initialColorMode?: ColorScheme) {
  const [colorMode, setColorMode] = useState(initialColorMode ?? lastColorScheme);
  const refreshColorMode = useCallback(async () => {
    const isDark = await keyboardInputService.hasDarkColorScheme().catch(() => null);
    if (isDark === null) return;
    lastColorScheme = isDark ? "dark" : "light";
    setColorMode(lastColorScheme);
  }, []);
  useEffect(() => {
    fireAndForget(refreshColorMode());
    const subscription = Appearance.addChangeListener(() => fireAndForget(refreshColorMode()));
    return () => subscription.remove();
  }, [refreshColorMode]);
  return { colorMode, refreshColorMode };
}

/**
 * Detects whether a host app without an ID is the main app. This is assumed if the main app is in
 * the foreground, or comes to the foreground shortly afterwards.
 */
function createSelfAppDetector(
  isHostKnown: boolean,
  callbacks: { onSelfApp(): void; onReady(): void },
) {
  let isRunning = true;
  let stopWaiting = () => {};
  return {
    async detect() {
      if (isHostKnown) {
        callbacks.onReady();
        return;
      }
      const { success } = await darwinEventBusService.pingApp("main");
      const isActive = success && (await isMainAppActive());
      if (!isRunning) return;
      if (isActive) callbacks.onSelfApp();
      stopWaiting();
      const subscription = darwinEventBusService.addListener("onAppDidActive", callbacks.onSelfApp);
      const timer = setTimeout(subscription, MAIN_APP_ACTIVATION_TIMEOUT_MS);
      stopWaiting = () => {
        clearTimeout(timer);
        subscription.remove();
      };
      callbacks.onReady();
    },
    stop() {
      isRunning = false;
      stopWaiting();
    },
  };
}

async function isMainAppActive(): Promise<boolean> {
  const state = await mainAppStateActions.syncMainAppState().catch(() => null);
  return state?.status === "active";
}

/**
 * Returns the selected text of the host app's field, and whether the field contains text. The
 * values are updated only while the keyboard is visible.
 */
function useHostFieldState(
  isVisible: boolean,
  getIsVisible: () => boolean,
  setReturnType: (returnType: number) => void,
) {
  const [selectedText, setSelectedText] = useState("");
  const [hasText, setHasText] = useState(false);

  const refreshHasText = useCallback(async () => {
    try {
      setHasText(await keyboardInputService.hasInputText());
    } catch (error) {
      // The call also fails if the user has left the field in the meantime, which is no error.
      if (getIsVisible()) reportFailure("AppProvider input check failed:", error);
    }
  }, [getIsVisible]);

  /**
   * Reads the state of the field. Necessary for a newly focused field, because the host app reports
   * the state only when it changes.
   */
  const refreshInput = useCallback(async () => {
    fireAndForget(refreshHasText());
    setSelectedText(await keyboardInputService.getSelectedText().catch(() => ""));
  }, [refreshHasText]);

  useEffect(() => {
    fireAndForget(refreshInput());
    keyboardInputService.getReturnType().then(setReturnType, (error) => {
      if (getIsVisible()) reportFailure("AppProvider return type check failed:", error);
    });
  }, [refreshInput, getIsVisible, setReturnType]);

  useEffect(() => {
    if (!isVisible) return;
    const refreshHasTextSoon = debounceWithLeadingCall(
      () => fireAndForget(refreshHasText()),
      TEXT_CHECK_DELAY_MS,
    );
    const handleTextChange = debounce((event: { returnType?: number; selectedText?: string }) => {
      if (typeof event.returnType === "number") setReturnType(event.returnType);
      if (event.selectedText === undefined) {
        // A busy host app may report a change without its text.
        fireAndForget(refreshInput());
        return;
      }
      setSelectedText(event.selectedText);
      refreshHasTextSoon();
    }, TEXT_CHECK_DELAY_MS);
    const textSubscription = keyboardInputService.addListener("onTextDidChange", handleTextChange);
    // Cancel a pending update, because it belongs to the previous field.
    const showSubscription = keyboardInputService.addListener(
      "onKeyboardWillShow",
      handleTextChange.cancel,
    );
    const actionSubscription = keyboardInputService.addListener("onKeyboardAction", () => {
      setSelectedText("");
      refreshHasTextSoon();
    });
    const timer = setInterval(refreshHasTextSoon, TEXT_CHECK_INTERVAL_MS);
    return () => {
      textSubscription.remove();
      showSubscription.remove();
      actionSubscription.remove();
      clearInterval(timer);
      handleTextChange.cancel();
      refreshHasTextSoon.cancel();
    };
  }, [isVisible, refreshHasText, refreshInput, setReturnType]);

  const input = useMemo<InputContextValue>(
    () => ({ selectedText, hasText }),
    [selectedText, hasText],
  );
  return { input, refreshInput };
}

/**
 * Runs the callback on the first call of a burst and, if there are more calls, once more after the
 * burst.
 */
function debounceWithLeadingCall(callback: () => void, delayMs: number) {
  let isBurst = false;
  let hasPendingCall = false;
  const endBurst = debounce(() => {
    isBurst = false;
    if (!hasPendingCall) return;
    hasPendingCall = false;
    callback();
  }, delayMs);
  const debouncedCallback = () => {
    if (isBurst) hasPendingCall = true;
    else callback();
    isBurst = true;
    endBurst();
  };
  return Object.assign(debouncedCallback, { cancel: endBurst.cancel });
}
