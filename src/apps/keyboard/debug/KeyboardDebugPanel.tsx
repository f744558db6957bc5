import { useState } from "react";
import { ScrollView, StyleSheet, View, type ViewStyle } from "react-native";
import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import { keyboardInputService } from "../../../keyboard-engine/host/keyboardInputService";
import { useKeyboardColors } from "../keyboardColors";
import { ActionButton } from "../shell/ActionButton";
import { ActionButtonText } from "../voice/footer/ActionButtonText";
import { FIELD_TRIALS } from "./fieldTrials";
import { stressEngine } from "./stressEngine";

/** For developers: tries the host's field and the composition engine by hand. */
export function KeyboardDebugPanel() {
  const [isOpen, setOpen] = useState(false);
  const { ground } = useKeyboardColors();
  if (!isOpen) {
    return <SmallButton label="Debug" style={styles.open} onPress={() => setOpen(true)} />;
  }
  return (
    <View style={[StyleSheet.absoluteFill, { backgroundColor: ground }]}>
      <ScrollView contentContainerStyle={styles.trials}>
        {Object.entries(FIELD_TRIALS).map(([label, trial]) => (
          <TrialButton
            key={label}
            label={label}
            run={() => keyboardInputService.edit("typing", trial)}
          />
        ))}
        <TrialButton label="Stress Rime words x100" run={stressEngine} />
      </ScrollView>
      <SmallButton label="Close" style={styles.close} onPress={() => setOpen(false)} />
    </View>
  );
}

interface SmallButtonProps {
  label: string;
  style: ViewStyle;
  onPress(): void;
}

const SmallButton = ({ label, style, onPress }: SmallButtonProps) => (
  <ActionButton style={[styles.small, style]} onPress={onPress}>
    <ActionButtonText style={styles.smallText}>{label}</ActionButtonText>
  </ActionButton>
);

function TrialButton({ label, run }: { label: string; run(): Promise<unknown> }) {
  return (
    <ActionButton style={styles.trial} onPress={() => fireAndForget(run())}>
      <ActionButtonText>{label}</ActionButtonText>
    </ActionButton>
  );
}

const styles = StyleSheet.create({
  small: { position: "absolute", width: 56, height: 32, left: 8 },
  smallText: { fontSize: 12 },
  open: { top: "30%", marginTop: -24 },
  close: { top: 8 },
  trials: { alignItems: "center", paddingVertical: 8, gap: 8 },
  trial: { width: "auto", paddingHorizontal: 16 },
});
