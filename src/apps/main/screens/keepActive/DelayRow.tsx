import type { ReactNode } from "react";
import { Text } from "../../../../ui/controls/Text";
import { Touchable } from "../../../../ui/controls/Touchable";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";
import { mergeClasses } from "../../../../ui/theme/mergeClasses";

interface DelayRowProps {
  isFirst: boolean;
  isSelected: boolean;
  onPress(): void;
  children: ReactNode;
}

export function DelayRow({ isFirst, isSelected, onPress, children }: DelayRowProps) {
  return (
    <Touchable
      role="radio"
      aria-checked={isSelected}
      onPress={onPress}
      className={mergeClasses(
        "h-12 flex-row items-center justify-between border-background-200 px-4",
        !isFirst && "border-t",
      )}
    >
      <Text className="text-md text-typography-primary">{children}</Text>
      {isSelected && (
        <AppIconSet.SelectedIcon width={24} height={24} className="text-primary-main" />
      )}
    </Touchable>
  );
}
