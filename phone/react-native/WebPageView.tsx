/** @jsxImportSource react */
import { type ReactNode, useEffect, useState } from "react";
import { View } from "react-native-web";
import type { WebPageViewProps } from "../../src/foundation/native/WebPageView";
import { callSystemModule } from "./system";

export function WebPageView({ url, style }: WebPageViewProps): ReactNode {
  const [resolvedUrl, setResolvedUrl] = useState<string>();
  useEffect(() => {
    let isActive = true;
    callSystemModule("resolveWebUrl", url).then(
      (newUrl) => isActive && setResolvedUrl(newUrl as string),
    );
    return () => {
      isActive = false;
    };
  }, [url]);
  return (
    <View style={style}>
      {resolvedUrl && <iframe src={resolvedUrl} title="Web page" style={FILL_STYLE} />}
    </View>
  );
}

const FILL_STYLE = { flex: 1, border: 0 };
