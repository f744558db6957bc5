// @vitest-environment jsdom
import { Animated } from "react-native";
import { expect, it, vi } from "vitest";
import { renderHook } from "../../../../../phone/testing/renderHook";
import { useDictation } from "../../../../services/voice/dictation";
import { AudioRipple } from "./AudioRipple";

it("animates only the bars whose audio level has changed", () => {
  const setLevels = (...audioRipplesData: number[]) => useDictation.setState({ audioRipplesData });
  setLevels(0, 0, 0);
  renderHook(() => AudioRipple({ dotCount: 3 }));
  const timingSpy = vi.spyOn(Animated, "timing");
  for (const levels of [
    [0, 0, 0],
    [0, 0.5, 0],
    [0, 0.5, 0],
    [0, 0, 0],
  ])
    setLevels(...levels);
  expect(timingSpy).toHaveBeenCalledTimes(2);
});
