import { useEffect, useMemo, useRef, useState } from "react";
import { useWindowDimensions } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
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

const TOP_GAP = 4;

/** Every language that can be typed. */
export function AddKeyboardSheet({ isOpen, locale, close }: Props) {
  const languages = useLanguages();
  const entries = useKeyboardList();
  const { height } = useWindowDimensions();
  const { top } = useSafeAreaInsets();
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
    <BottomSheet
      isOpen={isOpen}
      close={close}
      topGap={TOP_GAP}
      containerClassName="px-0 pb-3"
      containerStyle={{
        height: height - top - TOP_GAP,
        borderTopLeftRadius: 38,
        borderTopRightRadius: 38,
      }}
    >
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
