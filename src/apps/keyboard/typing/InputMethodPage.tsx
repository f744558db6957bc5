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
import { CandidatePanel } from "./candidates/CandidatePanel";
import { InputMethodToolbar } from "./candidates/InputMethodToolbar";
import { comeIntoView } from "./comeIntoView";
import { ComposerPanel } from "./composer/ComposerPanel";
import { createInputMethodInfoStore, InputMethodInfoContext } from "./inputMethodInfo";
import { InputKeyGrid } from "./keys/InputKeyGrid";
import { useReturnKey } from "./keys/useReturnKey";
import { KeyOverlayLayer } from "./overlays/KeyOverlayLayer";
import { TypingPage } from "./TypingPage";
import { KeyTouches } from "./touches/KeyTouches";
import { TouchesContext } from "./touches/useTouchTarget";

/** The page of one input method; empty for one that this version does not know. */
export function InputMethodPage({ view }: { view: KeyboardAppEntry }) {
  const method = getInputMethodByView(view);
  return method ? (
    <InputMethodKeyboard view={view} method={method} />
  ) : (
    <View style={styles.page} />
  );
}

function InputMethodKeyboard({ view, method }: { view: KeyboardAppEntry; method: InputMethod }) {
  const isInView = useIsPageInView();
  useEngine(view, isInView);
  const { keyboardId } = useKeyboardContext();
  const { isDisabled } = useReturnKey();
  const isReturnKeyDisabled = useLatestRef(isDisabled);
  const gestures = useGestureInfoStore();
  const swipe = useSwipeInfo();
  const [{ info, touches, typeVariantAction }] = useState(() => {
    const info = createInputMethodInfoStore(method);
    const { pressKey, typeVariantAction } = new TypingPage(info, () => isReturnKeyDisabled.current);
    const touches = new KeyTouches({ info, swipe, gestures, pressKey });
    return { info, touches, typeVariantAction };
  });
  useEffect(
    () => (isInView ? comeIntoView(info, touches, keyboardId) : undefined),
    [isInView, touches, info, keyboardId],
  );
  const isPanelOpen = useStore(info, (state) => state.isCandidatePanelOpen);
  return (
    <InputMethodInfoContext value={info}>
      <TouchesContext value={touches}>
        <View
          pointerEvents="box-none"
          style={styles.page}
          onTouchStart={({ nativeEvent }) => touches.feel(nativeEvent)}
          onTouchMove={({ nativeEvent }) => touches.feelMove(nativeEvent)}
          onTouchEnd={({ nativeEvent }) => touches.feelNoMore(nativeEvent)}
          onTouchCancel={({ nativeEvent }) => touches.feelNoMore(nativeEvent, true)}
        >
          {isInView && <InputMethodToolbar />}
          {isPanelOpen ? (
            <CandidatePanel />
          ) : (
            <>
              <InputKeyGrid tap={touches.tap} typeVariant={typeVariantAction} />
              <ComposerPanel />
            </>
          )}
          <KeyOverlayLayer />
        </View>
      </TouchesContext>
    </InputMethodInfoContext>
  );
}

/** What is typed here is composed as this input method wants it. */
function useEngine(view: KeyboardAppEntry, isInView: boolean): void {
  useEffect(() => {
    if (!isInView) return;
    fireAndForget(inputMethodEngineService.initialize(view));
    return () => fireAndForget(inputMethodEngineService.leave());
  }, [view, isInView]);
}

const styles = StyleSheet.create({ page: { flex: 1 } });
