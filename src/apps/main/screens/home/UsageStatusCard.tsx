import { View } from "react-native";
import { useTranslation } from "../../../../i18n/i18n";
import type { UsageTimePart } from "../../../../services/account/usage/usageFormat";
import { useUserUsageState } from "../../../../services/account/usage/userUsageState";
import { AutoShrinkText } from "../../../../ui/controls/AutoShrinkText";
import { Text } from "../../../../ui/controls/Text";
import { type AppIcon, AppIconSet } from "../../../../ui/icons/AppIconSet";
import { useUserUsageNumberValue, useUserUsageTimeValue } from "./usageValues";

/** Card that displays how much the user has dictated, and how much time this has saved. */
export function UsageStatusCard() {
  const usage = useUserUsageState();
  const { ClockIcon, DictatedIcon, HourglassIcon, FlashIcon } = AppIconSet;
  return (
    <View className="gap-6 rounded-2xl border border-outline-secondary p-5">
      <View className="flex-row gap-4">
        <TimeTile
          icon={ClockIcon}
          name="total_dictation_time"
          seconds={usage.total_audio_seconds}
        />
        <CountTile
          icon={DictatedIcon}
          name="words_dictated"
          unit="words"
          count={usage.total_words}
        />
      </View>
      <View className="flex-row gap-4">
        <TimeTile
          icon={HourglassIcon}
          name="time_saved"
          seconds={toValidNumber(usage.mins_saved) * 60}
        />
        <CountTile
          icon={FlashIcon}
          name="average_dictation_speed"
          unit="wpm"
          count={usage.avg_wpm}
        />
      </View>
    </View>
  );
}

/** Replaces invalid values from the server with 0. */
const toValidNumber = (value: unknown) =>
  typeof value === "number" && Number.isFinite(value) ? Math.max(0, value) : 0;

interface UsageTileProps {
  icon: AppIcon;
  name: string;
}

function TimeTile({ seconds, ...tileProps }: UsageTileProps & { seconds: number }) {
  const startValue = toValidNumber(seconds);
  const { displayValue } = useUserUsageTimeValue(startValue, { startValue });
  return <UsageTile {...tileProps} parts={displayValue.parts} />;
}

function CountTile({
  count,
  unit,
  ...tileProps
}: UsageTileProps & { count: number; unit: string }) {
  const { t } = useTranslation();
  const startValue = toValidNumber(count);
  const { displayValue } = useUserUsageNumberValue(startValue, { startValue });
  return (
    <UsageTile
      {...tileProps}
      parts={[{ value: displayValue, unit: ` ${t(`home__usage_status__${unit}_unit`)}` }]}
    />
  );
}

type ValuePart = Pick<UsageTimePart, "value" | "unit"> & Partial<UsageTimePart>;

function UsageTile({ icon: Icon, name, parts }: UsageTileProps & { parts: ValuePart[] }) {
  const { t } = useTranslation();
  return (
    <View className="flex-1 gap-2">
      <View className="h-8 w-8 items-center justify-center rounded-lg bg-background-50">
        <Icon size={18} className="text-typography-secondary" />
      </View>
      {/* A single text keeps values and units on one line. A unit of several words may wrap. */}
      <Text
        numberOfLines={parts.some(({ unit }) => /\S\s\S/.test(unit)) ? 2 : 1}
        adjustsFontSizeToFit
        className="text-typography-main"
      >
        {parts.map(({ prefix, value, unit }, index) => (
          <Text key={prefix + unit}>
            {index > 0 && " "}
            {prefix && <Text className="font-semibold text-sm">{prefix}</Text>}
            <Text className="font-bold text-2xl">{value}</Text>
            <Text className="font-semibold text-sm">{unit}</Text>
          </Text>
        ))}
      </Text>
      <AutoShrinkText className="text-sm text-typography-tertiary leading-[1.25]">
        {t(`home__usage_status__${name}`)}
      </AutoShrinkText>
    </View>
  );
}
