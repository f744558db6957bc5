import { ScrollView, View } from "react-native";
import { getInputMethodVariantLabel } from "../../../../i18n/getInputMethodVariantLabel";
import type { InputMethod } from "../../../../input-methods/InputMethod";
import { SectionCard } from "../../../../ui/controls/section/SectionCard";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";
import type { InputMethodGroup } from "./groupInputMethods";
import { useKeyboardList } from "./keyboardList";

interface Props {
  group: InputMethodGroup;
  selectedMethod: InputMethod | undefined;
  onSelect(method: InputMethod): void;
}

/**
 * Lists the input methods of a language. Marks the installed one until the user selects another
 * one.
 */
export function VariantList({ group, selectedMethod, onSelect }: Props) {
  const entries = useKeyboardList();
  const markedId =
    selectedMethod?.id ??
    group.methods.find(({ id }) => entries.some((entry) => entry.id === id))?.id;
  return (
    <ScrollView className="flex-1" contentContainerClassName="p-4 pb-8">
      <SectionCard
        items={group.methods.map((method) => ({
          title: getInputMethodVariantLabel(method.displayVariant) || method.displayLanguage,
          isChosen: method.id === markedId,
          extra: method.id === markedId ? <AppIconSet.SelectedIcon size={24} /> : <View />,
          onPress: () => onSelect(method),
        }))}
      />
    </ScrollView>
  );
}
