import { useEffect, useState } from "react";
import { StyleSheet, View } from "react-native";
import { useStore } from "zustand";
import type { KeyboardAppEntry } from "../../../foundation/native/stored/KeyboardSettings";
import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import type { InputMethod } from "../../../input-methods/InputMethod";
import { getInputMethodByView } from "../../../input-methods/inputMethods";
import { inputMethodEngineService } from "../../../keyboard-engine/composition/inputMethodEngineService";
import { useKeyboardContext } from "../../../keyboard-engine/host/keyboardContext";
import { useLatestRef } from "../../../ui/hooks/useLatestRef";
import { useGestureInfoStore } from "../shell/gestureInfo";
import { useIsPageInView } from "../shell/pages/pageInView";
import { useSwipeInfo } from "../shell/swipeInfo";
import { activateTypingPage } from "./activateTypingPage";
import { CandidatePanel } from "./candidates/CandidatePanel";
import { InputMethodToolbar } from "./candidates/InputMethodToolbar";
import { ComposerPanel } from "./composer/ComposerPanel";
import { createInputMethodInfoStore, InputMethodInfoContext } from "./inputMethodInfo";
import { KeyPressHandler } from "./KeyPressHandler";
import { InputKeyGrid } from "./keys/InputKeyGrid";
import { useReturnKey } from "./keys/useReturnKey";
import { KeyOverlayLayer } from "./overlays/KeyOverlayLayer";
import { KeyTouchDispatcher } from "./touches/KeyTouchDispatcher";
import { TouchDispatcherContext } from "./touches/useTouchTarget";

/**
 * Typing page for one input method. The page is empty if this app version doesn't support the input
 * method.
 */
export function InputMethodPage({ entry }: { entry: KeyboardAppEntry }) {
  const method = getInputMethodByView(entry);
  return method ? (
    <InputMethodKeyboard entry={entry} method={method} />
  ) : (
    <View style={styles.page} />
  );
}

function InputMethodKeyboard({ entry, method }: { entry: KeyboardAppEntry; method: InputMethod }) {
  const isInView = useIsPageInView();
  useInputMethodEngine(entry, isInView);
  const { keyboardId } = useKeyboardContext();
  const { isDisabled } = useReturnKey();
  const isReturnKeyDisabled = useLatestRef(isDisabled);
  const gestureStore = useGestureInfoStore();
  const swipeInfo = useSwipeInfo();
  const [{ infoStore, touchDispatcher, typeVariantWithHaptic }] = useState(() => {
    const infoStore = createInputMethodInfoStore(method);
    const { pressKey, typeVariantWithHaptic } = new KeyPressHandler(
      infoStore,
      () => isReturnKeyDisabled.current,
    );
    const touchDispatcher = new KeyTouchDispatcher({
      infoStore,
      swipeInfo,
      gestureStore,
      pressKey,
    });
    return { infoStore, touchDispatcher, typeVariantWithHaptic };
  });
  useEffect(
    () => (isInView ? activateTypingPage(infoStore, touchDispatcher, keyboardId) : undefined),
    [isInView, touchDispatcher, infoStore, keyboardId],
  );
  const isPanelOpen = useStore(infoStore, (state) => state.isCandidatePanelOpen);
  return (
    <InputMethodInfoContext value={infoStore}>
      <TouchDispatcherContext value={touchDispatcher}>
        <View
          pointerEvents="box-none"
          style={styles.page}
          onTouchStart={({ nativeEvent }) => touchDispatcher.handleViewTouchStart(nativeEvent)}
          onTouchMove={({ nativeEvent }) => touchDispatcher.handleViewTouchMove(nativeEvent)}
          onTouchEnd={({ nativeEvent }) => touchDispatcher.handleViewTouchEnd(nativeEvent)}
          onTouchCancel={({ nativeEvent }) => touchDispatcher.handleViewTouchEnd(nativeEvent, true)}
        >
          {isInView && <InputMethodToolbar />}
          {isPanelOpen ? (
            <CandidatePanel />
          ) : (
            <>
              <InputKeyGrid
                onTap={touchDispatcher.tapCell}
                onSelectVariant={typeVariantWithHaptic}
              />
              <ComposerPanel />
            </>
          )}
          <KeyOverlayLayer />
        </View>
      </TouchDispatcherContext>
    </InputMethodInfoContext>
  );
}

/** Activates the page's input method in the engine while the page is visible. */
function useInputMethodEngine(entry: KeyboardAppEntry, isInView: boolean): void {
  useEffect(() => {
    if (!isInView) return;
    fireAndForget(inputMethodEngineService.initialize(entry));
    return () => fireAndForget(inputMethodEngineService.deactivate());
  }, [entry, isInView]);
}

const styles = StyleSheet.create({ page: { flex: 1 } });
