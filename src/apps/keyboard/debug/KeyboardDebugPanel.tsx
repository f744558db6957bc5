import { useState } from "react";
import { ScrollView, StyleSheet, View, type ViewStyle } from "react-native";
import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import { keyboardInputService } from "../../../keyboard-engine/host/keyboardInputService";
import { useKeyboardColors } from "../keyboardColors";
import { ActionButton } from "../shell/ActionButton";
import { ActionButtonText } from "../voice/footer/ActionButtonText";
import { FIELD_ACTIONS } from "./fieldActions";
import { runEngineStressTest } from "./runEngineStressTest";

/** Debug panel with buttons that test the host app's text field and the composition engine. */
export function KeyboardDebugPanel() {
  const [isOpen, setOpen] = useState(false);
  const { background } = useKeyboardColors();
  if (!isOpen) {
    return <PanelButton label="Debug" style={styles.open} onPress={() => setOpen(true)} />;
  }
  return (
    <View style={[StyleSheet.absoluteFill, { backgroundColor: background }]}>
      <ScrollView contentContainerStyle={styles.actionList}>
        {Object.entries(FIELD_ACTIONS).map(([label, action]) => (
          <DebugActionButton
            key={label}
            label={label}
            action={() => keyboardInputService.edit("typing", action)}
          />
        ))}
        <DebugActionButton label="Stress Rime words x100" action={runEngineStressTest} />
      </ScrollView>
      <PanelButton label="Close" style={styles.close} onPress={() => setOpen(false)} />
    </View>
  );
}

interface PanelButtonProps {
  label: string;
  style: ViewStyle;
  onPress(): void;
}

const PanelButton = ({ label, style, onPress }: PanelButtonProps) => (
  <ActionButton style={[styles.panelButton, style]} onPress={onPress}>
    <ActionButtonText style={styles.panelButtonText}>{label}</ActionButtonText>
  </ActionButton>
);

function DebugActionButton({ label, action }: { label: string; action(): Promise<unknown> }) {
  return (
    <ActionButton style={styles.actionButton} onPress={() => fireAndForget(action())}>
      <ActionButtonText>{label}</ActionButtonText>
    </ActionButton>
  );
}

const styles = StyleSheet.create({
  panelButton: { position: "absolute", width: 56, height: 32, left: 8 },
  panelButtonText: { fontSize: 12 },
  open: { top: "30%", marginTop: -24 },
  close: { top: 8 },
  actionList: { alignItems: "center", paddingVertical: 8, gap: 8 },
  actionButton: { width: "auto", paddingHorizontal: 16 },
});
