import { NavigationContext } from "@react-navigation/native";
import { useContext, useEffect, useState } from "react";

/** For the movement between two pages. A link may also pass through one to another. */
const ARRIVAL = 400;

/** False while another page lies over this one, and until that has left. Outside of pages always true. */
export function usePageInFront(): boolean {
  const navigation = useContext(NavigationContext);
  const [isInFront, setInFront] = useState(() => navigation?.isFocused() ?? true);
  useEffect(() => {
    if (!navigation) return;
    let timer: ReturnType<typeof setTimeout>;
    const stops = [
      navigation.addListener("focus", () => {
        timer = setTimeout(() => setInFront(true), ARRIVAL);
      }),
      navigation.addListener("blur", () => {
        clearTimeout(timer);
        setInFront(false);
      }),
      () => clearTimeout(timer),
    ];
    return () => {
      for (const stop of stops) stop();
    };
  }, [navigation]);
  return isInFront;
}
