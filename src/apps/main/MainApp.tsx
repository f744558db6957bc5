import { TextInput, View } from "react-native";
import { Text } from "../../ui/controls/Text";
import { ThemeProvider } from "../../ui/theme/ThemeProvider";
import { AppInit } from "./AppInit";

export function MainApp() {
  return (
    <ThemeProvider mode="light">
      <View className="flex-1 justify-center bg-background-main p-8">
        <AppInit />
        <Text className="font-bold text-4xl text-typography-main leading-4xl">Talvoran</Text>
        <Text className="mt-2 text-md text-typography-secondary leading-xl">
          Speak, and good text stands where you write.
        </Text>
        <TextInput
          className="mt-7 mb-16 h-[52px] rounded-2xl bg-background-100 px-4 text-md text-typography-main"
          placeholder="Try the keyboard here"
        />
      </View>
    </ThemeProvider>
  );
}
