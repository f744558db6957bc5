/** @jsxImportSource react */
import { type ReactNode, useEffect, useState } from "react";
import { View } from "react-native-web";
import type { WebPageViewProps } from "../../src/foundation/native/WebPageView";
import { callSystem } from "./system";

export function WebPageView({ url, style }: WebPageViewProps): ReactNode {
  const [address, setAddress] = useState<string>();
  useEffect(() => {
    let isWanted = true;
    callSystem("webAddress", url).then((found) => isWanted && setAddress(found as string));
    return () => {
      isWanted = false;
    };
  }, [url]);
  return (
    <View style={style}>
      {address && <iframe src={address} title="Web page" style={FILLING} />}
    </View>
  );
}

const FILLING = { flex: 1, border: 0 };
