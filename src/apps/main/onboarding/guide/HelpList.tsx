import { cloneElement, type ReactElement, type ReactNode } from "react";
import { View } from "react-native";
import Svg, { Line } from "react-native-svg";
import { IS_LARGE_SCREEN } from "../../../../foundation/platformConstants";
import { Text } from "../../../../ui/controls/Text";
import { lightColors } from "../../../../ui/theme/colors";
import { mergeClasses } from "../../../../ui/theme/mergeClasses";

export interface HelpStep {
  icon?: ReactElement<{ style?: object }>;
  text: ReactNode;
}

const ICON_CELL_SIZE = IS_LARGE_SCREEN ? 30 : 24;
const ICON_STYLE = { width: ICON_CELL_SIZE, height: ICON_CELL_SIZE };
const NUMBER_CIRCLE_SIZE = 0.75 * ICON_CELL_SIZE;
const BULLET_SIZE = IS_LARGE_SCREEN ? 8 : 6;
/** Horizontal position of the dashed line. The line runs behind the step numbers. */
const DASHED_LINE_LEFT = IS_LARGE_SCREEN ? 21 : 18;

/** List of numbered instructions, connected by a dashed line. */
export function HelpList({ data, className }: { data: HelpStep[]; className?: string }) {
  return (
    <View className={mergeClasses("w-full gap-4 px-2", className)}>
      <View className="absolute top-0 bottom-0" style={{ left: DASHED_LINE_LEFT, width: 2 }}>
        <Svg width={2} height="100%">
          <Line
            x1={1}
            y1="0"
            x2={1}
            y2="100%"
            stroke={lightColors.typography.disable}
            strokeWidth={0.8}
            strokeDasharray="2 3"
          />
        </Svg>
      </View>
      {data.map(({ icon, text }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the order of the steps never changes
        <View key={index} className="flex-row items-start">
          <View
            className="items-center justify-center"
            style={{ width: ICON_CELL_SIZE, height: ICON_CELL_SIZE }}
          >
            <View
              className="items-center justify-center rounded-full bg-background-100"
              style={{ width: NUMBER_CIRCLE_SIZE, height: NUMBER_CIRCLE_SIZE }}
            >
              <Text
                className={mergeClasses(
                  "font-semibold text-typography-tertiary text-xs leading-xs",
                  IS_LARGE_SCREEN && "text-sm leading-sm",
                )}
              >
                {index + 1}
              </Text>
            </View>
          </View>
          <View className="shrink flex-row pl-3">
            {icon && (
              <View className="pr-2">
                <HelpListIcon>{icon}</HelpListIcon>
              </View>
            )}
            <HelpListTitle>{text}</HelpListTitle>
          </View>
        </View>
      ))}
    </View>
  );
}

/** Renders the icon of a step at a fixed size. A `HelpListPoint` has its own, smaller size. */
export function HelpListIcon({ children }: { children: NonNullable<HelpStep["icon"]> }) {
  const isPoint = children.type === HelpListPoint;
  return (
    <View
      className="items-center justify-center"
      style={{ width: ICON_CELL_SIZE, height: ICON_CELL_SIZE }}
    >
      {isPoint ? children : cloneElement(children, { style: ICON_STYLE })}
    </View>
  );
}

export function HelpListPoint() {
  return (
    <View
      className="rounded-full bg-typography-main opacity-60"
      style={{ width: BULLET_SIZE, height: BULLET_SIZE }}
    />
  );
}

export function HelpListTitle({
  children,
  className,
}: {
  children: ReactNode;
  className?: string;
}) {
  return (
    <Text
      className={mergeClasses(
        "shrink text-md text-typography-primary leading-xl",
        IS_LARGE_SCREEN && "text-xl leading-[30px]",
        className,
      )}
    >
      {children}
    </Text>
  );
}
