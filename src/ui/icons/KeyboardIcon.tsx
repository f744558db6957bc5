import Svg, { Path, type SvgProps } from "react-native-svg";
import { type IconDrawing, keyboardIconShapes } from "./keyboardIconShapes";

export type KeyboardIconName = keyof typeof keyboardIconShapes;

interface Props extends Omit<SvgProps, "name"> {
  /** A notification of the server may name any; an unknown one draws nothing. */
  name: KeyboardIconName | (string & {});
  color?: string;
  /** The font size of the drawing; its own size is `width` and `height`. */
  size?: number;
}

export function KeyboardIcon({ name, color, size, style, ...others }: Props) {
  const drawing = drawings.get(name);
  if (!drawing) return null;
  const { width, height, shapes } = drawing;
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
      {shapes.map((shape) =>
        typeof shape === "string" ? (
          <Path key={shape} d={shape} />
        ) : (
          <Path key={shape.evenOdd} d={shape.evenOdd} fillRule="evenodd" clipRule="evenodd" />
        ),
      )}
    </Svg>
  );
}

const drawings = new Map<string, IconDrawing>(Object.entries(keyboardIconShapes));
