import { useId } from "react";
import { Defs, Path, Text, TextPath } from "react-native-svg";
import { type Curve, calculateTextOffset, createCurvePath, type Side } from "./curves";
import { shapeArabicText } from "./shapeArabicText";

interface Props {
  side: Side;
  /** The line on which the letters stand. */
  curve: Curve;
  /** From the middle's side of the drawing to the keyboard's edge. */
  availableWidth: number;
  fontSize: number;
  /** In that size; 0 while nobody knows it yet. */
  textWidth: number;
  color: string;
  children: string;
}

const EDGE_MARGIN = 8;

export function CurvedText({
  side,
  curve,
  availableWidth,
  fontSize,
  textWidth,
  color,
  children,
}: Props) {
  const id = useId();
  const maxTextWidth = availableWidth - curve.x - EDGE_MARGIN;
  if (!textWidth) return null;
  // Some languages need more room than the one that the layout was drawn in.
  const scale = Math.min(1, maxTextWidth / textWidth);
  const centerPercent = getTextCenterPercent(textWidth * scale, curve, maxTextWidth);
  return (
    <>
      <Defs>
        <Path id={id} d={createCurvePath(side, curve)} />
      </Defs>
      <Text fill={color} fontSize={fontSize * scale} textAnchor="middle">
        <TextPath
          href={`#${id}`}
          startOffset={`${side === -1 ? 100 - centerPercent : centerPercent}%`}
        >
          {shapeArabicText(children)}
        </TextPath>
      </Text>
    </>
  );
}

/** In per cent of the curve. On a narrow keyboard the text moves inwards, so that its end is not cut off. */
function getTextCenterPercent(textWidth: number, curve: Curve, maxTextWidth: number): number {
  // Here the curve is still flat.
  const curveLength = (Math.PI / 4) * (curve.width + curve.height);
  const [minCenter, maxCenter] = [textWidth / 2, maxTextWidth - textWidth / 2];
  const preferredCenter = (calculateTextOffset() / 100) * curveLength;
  return (100 * Math.max(minCenter, Math.min(preferredCenter, maxCenter))) / curveLength;
}
