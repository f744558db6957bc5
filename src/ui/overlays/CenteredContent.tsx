import type { ReactNode } from "react";
import { KeyboardAvoidingView, View } from "react-native";

/** Holds its content in the middle of what the keyboard leaves free, and lets touches beside it through. */
export function CenteredContent({ children }: { children: ReactNode }) {
  return (
    <KeyboardAvoidingView behavior="padding" pointerEvents="box-none" className="flex-1">
      <View pointerEvents="box-none" className="flex-1 items-center justify-center p-6">
        {children}
      </View>
    </KeyboardAvoidingView>
  );
}
