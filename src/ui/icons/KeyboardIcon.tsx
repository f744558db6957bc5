import Svg, { Path, type SvgProps } from "react-native-svg";
import keyboardIcons from "./keyboardIcons.json";

export type KeyboardIconName = keyof typeof keyboardIcons;

interface Props extends Omit<SvgProps, "name"> {
  /** A notification of the server may name any; an unknown one draws nothing. */
  name: KeyboardIconName | (string & {});
  color?: string;
  /** The font size of the drawing; its own size is `width` and `height`. */
  size?: number;
}

interface MadeIcon {
  box: number[];
  shapes: { path: string; evenOdd?: boolean }[];
}

export function KeyboardIcon({ name, color, size, style, ...others }: Props) {
  const icon = icons.get(name);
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
      {...others}
    >
      {icon.shapes.map(({ path, evenOdd }) => {
        const rule = evenOdd ? "evenodd" : "nonzero";
        return <Path key={path} d={path} fillRule={rule} clipRule={rule} />;
      })}
    </Svg>
  );
}

const icons = new Map<string, MadeIcon>(Object.entries(keyboardIcons));
