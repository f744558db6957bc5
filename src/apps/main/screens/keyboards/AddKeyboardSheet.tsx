import { useEffect, useMemo, useRef, useState } from "react";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { getInterfaceLanguages } from "../../../../i18n/interfaceLanguageChoice";
import type { InterfaceLanguageInfo } from "../../../../i18n/interfaceLanguages";
import type { InputMethod } from "../../../../input-methods/InputMethod";
import { BottomSheet } from "../../../../ui/overlays/sheet/BottomSheet";
import { AddKeyboardSteps } from "./AddKeyboardSteps";
import { groupInputMethods } from "./groupInputMethods";
import { keyboardListActions, useKeyboardList } from "./keyboardList";

interface Props {
  isOpen: boolean;
  /** Preselected language. If undefined, the user chooses a language first. */
  initialLocale?: string;
  onClose(): void;
}

/** Sheet in which the user adds a keyboard for any supported language. */
export function AddKeyboardSheet({ isOpen, initialLocale, onClose }: Props) {
  const languages = useInterfaceLanguages();
  const entries = useKeyboardList();
  const groups = useMemo(
    () => groupInputMethods(languages, new Set(entries.map(({ id }) => id))),
    [languages, entries],
  );
  const hasAddedRef = useRef(false);
  // Reset the flag when the sheet opens again, so that the user can add another keyboard.
  if (isOpen) hasAddedRef.current = false;
  const addKeyboard = (method: InputMethod) => {
    // The second tap of a double tap could add another keyboard while the sheet is closing.
    if (hasAddedRef.current) return;
    hasAddedRef.current = true;
    keyboardListActions.add(method);
    onClose();
  };
  const goBackRef = useRef<() => void>(null);
  return (
    <BottomSheet
      isOpen={isOpen}
      onClose={onClose}
      onBack={() => goBackRef.current?.()}
      isFullHeight
      containerClassName="px-0 pb-3"
    >
      <AddKeyboardSteps
        groups={groups}
        initialLocale={initialLocale}
        onAdd={addKeyboard}
        onClose={onClose}
        goBackRef={goBackRef}
      />
    </BottomSheet>
  );
}

function useInterfaceLanguages(): InterfaceLanguageInfo[] {
  const [languages, setLanguages] = useState<InterfaceLanguageInfo[]>([]);
  useEffect(() => fireAndForget(getInterfaceLanguages().then(setLanguages)), []);
  return languages;
}
