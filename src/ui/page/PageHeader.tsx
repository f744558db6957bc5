import type { ReactNode } from "react";
import { type StyleProp, View, type ViewStyle } from "react-native";
import { mergeClasses } from "../theme/mergeClasses";

export const PAGE_HEADER_HEIGHT = 54;
export const PAGE_HEADER_CONTENT_HEIGHT = 44;

interface Props {
  leftNode?: ReactNode;
  mainNode?: ReactNode;
  rightNode?: ReactNode;
  className?: string;
  style?: StyleProp<ViewStyle>;
}

/**
 * Header of a page. `mainNode` is always centred, regardless of the width of the other two nodes.
 */
export function PageHeader({ leftNode, mainNode, rightNode, className, style }: Props) {
  return (
    <View
      className={mergeClasses("flex-row justify-center bg-background-0", className)}
      style={[{ height: PAGE_HEADER_HEIGHT }, style]}
    >
      <View
        className="w-full flex-row items-center justify-center px-4"
        style={{ height: PAGE_HEADER_CONTENT_HEIGHT }}
      >
        {mainNode}
        {leftNode && (
          <View className="absolute top-0 bottom-0 left-4 justify-center">{leftNode}</View>
        )}
        {rightNode && (
          <View className="absolute top-0 right-4 bottom-0 justify-center">{rightNode}</View>
        )}
      </View>
    </View>
  );
}
