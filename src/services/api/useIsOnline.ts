import { useSyncExternalStore } from "react";
import { networkInfoService } from "./networkInfoService";

export const useIsOnline = (): boolean =>
  useSyncExternalStore(subscribeToNetwork, () => networkInfoService.isNetworkConnected);

function subscribeToNetwork(onChange: () => void): () => void {
  const subscriptions = (["onNetworkConnected", "onNetworkDisconnected"] as const).map((event) =>
    networkInfoService.addListener(event, onChange),
  );
  return () => {
    for (const subscription of subscriptions) subscription.remove();
  };
}
