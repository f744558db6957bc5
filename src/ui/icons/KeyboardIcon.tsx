import Svg, { Path, type SvgProps } from "react-native-svg";
import keyboardIcons from "./keyboardIcons.json";

export type KeyboardIconName = keyof typeof keyboardIcons;

interface Props extends Omit<SvgProps, "name"> {
  /**
   * Name of the icon. If the name is unknown, nothing is rendered. Notifications from the server
   * may contain such names.
   */
  name: KeyboardIconName | (string & {});
  color?: string;
  /**
   * Font size of the SVG element. Doesn't affect the size of the icon. Use `width` and `height` for
   * that.
   */
  size?: number;
}

interface IconData {
  box: number[];
  shapes: { path: string; evenOdd?: boolean }[];
}

export function KeyboardIcon({ name, color, size, style, ...svgProps }: Props) {
  const icon = iconsByName.get(name);
  if (!icon) return null;
  const [width, height] = icon.box;
  return (
    <Svg
      width={width}
      height={height}
      viewBox={`0 0 ${width} ${height}`}
      fill={color}
      style={style}
      fontSize={size}
      {...svgProps}
    >
      {icon.shapes.map(({ path, evenOdd }) => {
        const rule = evenOdd ? "evenodd" : "nonzero";
        return <Path key={path} d={path} fillRule={rule} clipRule={rule} />;
      })}
    </Svg>
  );
}

const iconsByName = new Map<string, IconData>(Object.entries(keyboardIcons));
