import { memo, useId } from "react";
import Svg, { Defs, G, LinearGradient, Mask, Path, Rect, Stop, Text } from "react-native-svg";
import { useTranslation } from "../../../../i18n/i18n";
import appIcons from "../../../../ui/icons/appIcons.json";
import keyboardIcons from "../../../../ui/icons/keyboardIcons.json";

const DARK_COLOR = "#111111";
/** SVG path of the keyboard's outline, with rounded top corners. */
const KEYBOARD_OUTLINE_PATH = "M0 12a12 12 0 0 1 12-12h305a12 12 0 0 1 12 12v108h-329z";

/** Illustration of the keyboard's voice page. It fades out at the bottom. */
export const KeyboardSketch = memo(function KeyboardSketch() {
  const { t } = useTranslation();
  // The IDs must be unique on the page. Older versions of React put colons into them, so remove
  // those.
  const id = useId().replaceAll(":", "");
  return (
    <Svg width="100%" height="100%" viewBox="0 0 329 120">
      <Defs>
        <LinearGradient id={`${id}-grad`} x1="0" y1="0" x2="0" y2="1">
          <Stop offset="0" stopColor="white" stopOpacity="1" />
          <Stop offset="0.661" stopColor="white" stopOpacity="1" />
          <Stop offset="0.95" stopColor="white" stopOpacity="0.2" />
          <Stop offset="1" stopColor="white" stopOpacity="0" />
        </LinearGradient>
        <Mask id={`${id}-mask`} x="0" y="0" width="329" height="120" maskUnits="userSpaceOnUse">
          <Path d={KEYBOARD_OUTLINE_PATH} fill={`url(#${id}-grad)`} />
        </Mask>
      </Defs>
      <G mask={`url(#${id}-mask)`}>
        <Rect width="329" height="120" fill="#777777" fillOpacity={0.1} />
        <SketchIcon
          icon={appIcons.TalvoranLogoIcon}
          x={22.8}
          y={24.1}
          width={9.9}
          fill={DARK_COLOR}
        />
        <SketchIcon
          icon={appIcons.TalvoranTitleIcon}
          x={38.6}
          y={24.2}
          width={56.1}
          fill={DARK_COLOR}
        />
        <Rect x="232.9" y="14.1" width="81" height="32" rx="16" fill="white" />
        <SketchIcon icon={keyboardIcons.wave} x={247.5} y={22} width={17} fill={DARK_COLOR} />
        <G opacity={0.5}>
          <SketchIcon icon={keyboardIcons.add} x={287} y={22.5} width={15} fill={DARK_COLOR} />
        </G>
        <Text
          x="164.5"
          y="75"
          textAnchor="middle"
          fontSize={12}
          fill={DARK_COLOR}
          fillOpacity={0.75}
        >
          {t("keyboard_settings__sketch__tap_to_speak")}
        </Text>
        <G opacity={0.3}>
          <Rect x="103.02" y="91.719" width="123.061" height="50.229" rx="25.114" fill="#1D1A1A" />
          <SketchIcon icon={keyboardIcons.microphone} x={153} y={107} width={23} fill="#F2F1F0" />
        </G>
      </G>
    </Svg>
  );
});

interface IconProps {
  icon: { box: number[]; shapes: { path: string }[] };
  x: number;
  y: number;
  width: number;
  fill: string;
}

/**
 * Renders the paths of an icon without its `Svg` element, because Android and iOS would place a
 * nested `Svg` in the corner and clip it.
 */
function SketchIcon({ icon: { box, shapes }, x, y, width, fill }: IconProps) {
  const [boxWidth = width] = box;
  return (
    <G transform={`translate(${x} ${y}) scale(${width / boxWidth})`} fill={fill}>
      {shapes.map(({ path }) => (
        <Path key={path} d={path} />
      ))}
    </G>
  );
}
