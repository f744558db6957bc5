import type { ReactNode } from "react";
import { KeyboardAvoidingView, View } from "react-native";

/**
 * Centres its content in the space above the keyboard. Touches outside the content go to the
 * elements behind it.
 */
export function CenteredContent({ children }: { children: ReactNode }) {
  return (
    <KeyboardAvoidingView behavior="padding" pointerEvents="box-none" className="flex-1">
      <View pointerEvents="box-none" className="flex-1 items-center justify-center p-6">
        {children}
      </View>
    </KeyboardAvoidingView>
  );
}
