import type { ReactNode } from "react";
import { View } from "react-native";
import { Text } from "../../../../ui/controls/Text";
import { Touchable } from "../../../../ui/controls/Touchable";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";
import { mergeClasses } from "../../../../ui/theme/mergeClasses";

interface ModeTabProps {
  isSelected: boolean;
  onPress(): void;
  children: ReactNode;
}

export function ModeTab({ isSelected, onPress, children }: ModeTabProps) {
  return (
    <Touchable
      role="tab"
      aria-selected={isSelected}
      onPress={onPress}
      className={mergeClasses(
        "flex-1 flex-row items-center justify-center gap-2 rounded-full px-3 py-2",
        isSelected && "bg-background-main",
      )}
    >
      {isSelected ? (
        <AppIconSet.CheckCircleIcon width={16} height={16} className="text-typography-primary" />
      ) : (
        <View className="h-4 w-4 rounded-full border border-typography-secondary" />
      )}
      <Text
        className={mergeClasses(
          "text-typography-secondary text-sm",
          isSelected && "text-typography-primary",
        )}
      >
        {children}
      </Text>
    </Touchable>
  );
}
