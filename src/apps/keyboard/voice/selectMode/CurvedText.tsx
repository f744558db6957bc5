import { useId } from "react";
import { Defs, Path, Text, TextPath } from "react-native-svg";
import { estimateTextWidth, fitFontSize } from "../fitFontSize";
import { type Curve, calculateTextOffset, curvePath, type Side } from "./curves";

interface Props {
  side: Side;
  /** The line on which the letters stand. */
  curve: Curve;
  /** From the middle's side of the drawing to the keyboard's edge. */
  room: number;
  fontSize: number;
  color: string;
  children: string;
}

const MARGIN = 8;

export function CurvedText({ side, curve, room, fontSize, color, children }: Props) {
  const id = useId();
  const space = room - curve.x - MARGIN;
  const size = fitFontSize(children, fontSize, space);
  const offset = middleOf(estimateTextWidth(children, size), curve, space);
  return (
    <>
      <Defs>
        <Path id={id} d={curvePath(side, curve)} />
      </Defs>
      <Text fill={color} fontSize={size} textAnchor="middle">
        <TextPath href={`#${id}`} startOffset={`${side === -1 ? 100 - offset : offset}%`}>
          {children}
        </TextPath>
      </Text>
    </>
  );
}

/** In per cent of the curve. On a narrow keyboard the text moves inwards, so that its end is not cut off. */
function middleOf(textWidth: number, curve: Curve, space: number): number {
  // Here the curve is still flat.
  const length = (Math.PI / 4) * (curve.width + curve.height);
  const [innermost, outermost] = [textWidth / 2, space - textWidth / 2];
  const wanted = (calculateTextOffset() / 100) * length;
  return (100 * Math.max(innermost, Math.min(wanted, outermost))) / length;
}
