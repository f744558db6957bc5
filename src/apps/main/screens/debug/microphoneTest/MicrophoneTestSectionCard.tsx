import { useRef, useState } from "react";
import { ScrollView, View } from "react-native";
import { SCREEN_HEIGHT } from "../../../../../foundation/screenConstants";
import { fireAndForget } from "../../../../../foundation/tasks/fireAndForget";
import { Button } from "../../../../../ui/controls/button/Button";
import { ButtonText } from "../../../../../ui/controls/button/ButtonText";
import { Text } from "../../../../../ui/controls/Text";
import { DialogWindow } from "../../../../../ui/overlays/DialogWindow";
import { DebugCard } from "../DebugCard";
import type { MicrophoneLatencyResult } from "./measureLatency";
import { summarizeResults } from "./summarizeResults";
import { ROUND_COUNT, useMicrophoneTest } from "./useMicrophoneTest";

/**
 * Maximum height of the list of results. Including the title and the buttons, the dialog takes up
 * to 80% of the screen's height.
 */
const MAX_LIST_HEIGHT = 0.8 * SCREEN_HEIGHT - 150;

export function MicrophoneTestSectionCard() {
  const [isOpen, setIsOpen] = useState(false);
  const listRef = useRef<ScrollView>(null);
  const latencyTest = useMicrophoneTest(() => listRef.current?.scrollToEnd({ animated: true }));
  const { results, isRunning } = latencyTest;
  const openDialog = () => {
    latencyTest.clear();
    setIsOpen(true);
  };
  const closeDialog = () => {
    fireAndForget(latencyTest.stop());
    setIsOpen(false);
  };
  return (
    <>
      <DebugCard
        title="Microphone test"
        items={[{ title: "Microphone latency test", onPress: openDialog }]}
      />
      <DialogWindow
        accessibilityLabel="Microphone latency test"
        isOpen={isOpen}
        onClose={closeDialog}
      >
        <Text className="pb-4 font-bold text-lg text-typography-main">
          {`Microphone latency test (${results.length}/${ROUND_COUNT})`}
        </Text>
        <ScrollView
          ref={listRef}
          scrollEnabled={!isRunning}
          className="min-h-24 shrink grow-0"
          style={{ maxHeight: MAX_LIST_HEIGHT }}
        >
          {results.map((result) => (
            <RoundResult key={result.round} result={result} />
          ))}
          {isRunning && results.length < ROUND_COUNT && (
            <Text className="py-2 text-typography-tertiary">{`Running round ${results.length + 1}...`}</Text>
          )}
          {!isRunning && results.length === 0 && (
            <Text className="py-8 text-center text-typography-tertiary">
              Press "Start" to begin
            </Text>
          )}
          {!isRunning && <ResultSummary results={results} />}
        </ScrollView>
        <View className="flex-row justify-end gap-3 pt-4">
          <Button variant="outline" onPress={closeDialog}>
            <ButtonText>Close</ButtonText>
          </Button>
          <Button
            action={isRunning ? "negative" : "primary"}
            onPress={() => fireAndForget(isRunning ? latencyTest.stop() : latencyTest.start())}
          >
            <ButtonText>{isRunning ? "Stop" : "Start"}</ButtonText>
          </Button>
        </View>
      </DialogWindow>
    </>
  );
}

function RoundResult({ result }: { result: MicrophoneLatencyResult }) {
  const { round, startTime, firstRippleTime, latencyMs, error } = result;
  return (
    <View className="mb-3 rounded-xl border border-outline-main p-3">
      <ResultRow name={`Round ${round}`} value={error ?? `${latencyMs} ms`} />
      <View className="my-2 h-px bg-outline-main" />
      <ResultRow name="Start" value={formatTime(startTime)} />
      <ResultRow name="First ripple" value={firstRippleTime ? formatTime(firstRippleTime) : "-"} />
    </View>
  );
}

function ResultSummary({ results }: { results: MicrophoneLatencyResult[] }) {
  const summary = summarizeResults(results);
  if (!summary) return null;
  return (
    <View className="rounded-xl bg-background-50 p-3">
      <Text className="pb-1 font-semibold text-typography-main">
        {`Summary (${summary.count}/${ROUND_COUNT} valid)`}
      </Text>
      <ResultRow name="Average latency" value={`${summary.average} ms`} />
      <ResultRow name="Min" value={`${summary.min} ms`} />
      <ResultRow name="Max" value={`${summary.max} ms`} />
    </View>
  );
}

function ResultRow({ name, value }: { name: string; value: string }) {
  return (
    <View className="flex-row justify-between gap-3">
      <Text className="text-sm text-typography-secondary">{name}</Text>
      <Text className="text-sm text-typography-main">{value}</Text>
    </View>
  );
}

/** Formats a time like "09:15:03.007", in the device's time zone. */
function formatTime(time: number): string {
  const date = new Date(time);
  const parts = [date.getHours(), date.getMinutes(), date.getSeconds()];
  const timeOfDay = parts.map((part) => `${part}`.padStart(2, "0")).join(":");
  return `${timeOfDay}.${`${date.getMilliseconds()}`.padStart(3, "0")}`;
}
