import { View } from "react-native";
import { Text } from "../controls/Text";

/** Placeholder for an empty list. It can explain what the list is for, or why it is empty. */
export function EmptyList({ title, description }: { title: string; description: string }) {
  return (
    <View className="grow items-center justify-center gap-2 px-6 py-10">
      <Text className="text-center font-semibold text-lg text-typography-primary leading-lg">
        {title}
      </Text>
      <Text className="text-center text-md text-typography-tertiary leading-xl">{description}</Text>
    </View>
  );
}
