import { useSyncExternalStore } from "react";
import { networkInfoService } from "./networkInfoService";

export const useIsOnline = (): boolean =>
  useSyncExternalStore(subscribe, () => networkInfoService.isNetworkConnected);

function subscribe(onChange: () => void): () => void {
  const subscriptions = (["onNetworkConnected", "onNetworkDisconnected"] as const).map((event) =>
    networkInfoService.addListener(event, onChange),
  );
  return () => {
    for (const subscription of subscriptions) subscription.remove();
  };
}
