import { useEffect, useMemo, useRef, useState } from "react";
import { reportFailure } from "../../../../foundation/errorReporting";
import { getInterfaceLanguages } from "../../../../i18n/interfaceLanguageChoice";
import type { InterfaceLanguageInfo } from "../../../../i18n/interfaceLanguages";
import type { InputMethod } from "../../../../input-methods/InputMethod";
import { BottomSheet } from "../../../../ui/overlays/sheet/BottomSheet";
import { AddKeyboardSteps } from "./AddKeyboardSteps";
import { inputMethodGroups } from "./inputMethodGroups";
import { keyboardListActions, useKeyboardList } from "./keyboardList";

interface Props {
  isOpen: boolean;
  /** Begins at the variants of this language. */
  locale?: string;
  close(): void;
}

/** Every language that can be typed. */
export function AddKeyboardSheet({ isOpen, locale, close }: Props) {
  const languages = useLanguages();
  const entries = useKeyboardList();
  const groups = useMemo(
    () => inputMethodGroups(languages, new Set(entries.map(({ id }) => id))),
    [languages, entries],
  );
  const isDone = useRef(false);
  isDone.current &&= !isOpen;
  const add = (method: InputMethod) => {
    // A second tap meets a sheet that is on its way out.
    if (isDone.current) return;
    isDone.current = true;
    keyboardListActions.add(method);
    close();
  };
  return (
    <BottomSheet isOpen={isOpen} close={close} isTall containerClassName="px-0 pb-3">
      <AddKeyboardSteps groups={groups} locale={locale} add={add} close={close} />
    </BottomSheet>
  );
}

function useLanguages(): InterfaceLanguageInfo[] {
  const [languages, setLanguages] = useState<InterfaceLanguageInfo[]>([]);
  useEffect(() => {
    getInterfaceLanguages().then(setLanguages, (error) =>
      reportFailure("The languages of the interface are unknown:", error),
    );
  }, []);
  return languages;
}
