import { cssInterop } from "nativewind";
import { type ComponentType, useId } from "react";
import { StyleSheet } from "react-native";
import Svg, { Defs, LinearGradient, Path, Rect, Stop, type SvgProps } from "react-native-svg";
import appIcons from "./appIcons.json";
import type { Gradient, Rectangle, Stroke } from "./drawings/Drawing";

const ICON_SIZES = { "2xs": 12, xs: 14, sm: 16, md: 18, lg: 20, xl: 24 };

export interface AppIconProps extends SvgProps {
  /**
   * Width and height of a square icon. `width` and `height` override it, both as props and in the
   * style.
   */
  size?: keyof typeof ICON_SIZES | number;
}

/** Type of an icon component that a caller passes to a control. */
export type AppIcon = ComponentType<AppIconProps>;

/** Filled path that `npm run build:icons` has generated. */
interface IconPath {
  path: string;
  evenOdd?: true;
  fill?: string | Gradient;
  opacity?: number;
}

interface IconData {
  box: number[];
  shapes: (IconPath | Stroke | Rectangle)[];
}

// Lets class names set the size and colour of an icon.
cssInterop(Svg, {
  className: { target: "style", nativeStyleToProp: { width: true, height: true, color: true } },
});

/**
 * The main app's icons by name, as components. An icon takes its colour from `fill`, or from the
 * text colour of a class name or style. Logos of other companies keep their own colours.
 */
export const AppIconSet = Object.fromEntries(
  Object.entries(appIcons).map(([name, icon]) => [
    name,
    (props: AppIconProps) => <SvgIcon {...props} icon={icon as IconData} />,
  ]),
) as Record<keyof typeof appIcons, AppIcon>;

function SvgIcon({ icon, size = "md", style, ...props }: AppIconProps & { icon: IconData }) {
  const defaultSize = typeof size === "number" ? size : ICON_SIZES[size];
  const { width = defaultSize, height = defaultSize } = StyleSheet.flatten(style) ?? {};
  return (
    <Svg
      width={width as number}
      height={height as number}
      viewBox={`0 0 ${icon.box.join(" ")}`}
      fill="currentColor"
      stroke="currentColor"
      style={style}
      {...props}
    >
      {icon.shapes.map((shape, index) => renderShape(shape, index, props.fill === undefined))}
    </Svg>
  );
}

/**
 * Renders a shape. Its own opacity applies only if the caller doesn't set `fill`, because that
 * colour may have an opacity, too.
 */
function renderShape(shape: IconData["shapes"][number], index: number, appliesOpacity: boolean) {
  if ("stroke" in shape) {
    return (
      <Path
        key={index}
        d={shape.stroke}
        strokeWidth={shape.width}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    );
  }
  if ("rectangle" in shape) {
    const [x, y, width, height, radius] = shape.rectangle;
    const bounds = { x, y, width, height, rx: radius };
    return <Rect key={index} {...bounds} fill={shape.fill} strokeWidth={shape.edge ? 1 : 0} />;
  }
  const { path, evenOdd, fill, opacity } = shape;
  const rule = evenOdd ? "evenodd" : "nonzero";
  const pathProps = {
    d: path,
    fillRule: rule,
    clipRule: rule,
    fillOpacity: appliesOpacity ? opacity : undefined,
    strokeWidth: 0,
  } as const;
  if (typeof fill === "object") return <GradientPath key={index} {...pathProps} gradient={fill} />;
  return fill ? (
    <Path key={index} {...pathProps} fill={fill} />
  ) : (
    <Path key={index} {...pathProps} />
  );
}

function GradientPath({ gradient, ...pathProps }: { gradient: Gradient; d: string }) {
  const id = useId();
  const { from, to } = gradient;
  const endpoints = { x1: from[0], y1: from[1], x2: to[0], y2: to[1] };
  return (
    <>
      <Defs>
        <LinearGradient id={id} gradientUnits="userSpaceOnUse" {...endpoints}>
          <Stop offset={0} stopColor={from[2]} />
          <Stop offset={1} stopColor={to[2]} />
        </LinearGradient>
      </Defs>
      <Path {...pathProps} fill={`url(#${id})`} />
    </>
  );
}
