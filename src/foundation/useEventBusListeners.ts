import { useEffect } from "react";
import { type BusEvent, type BusListener, darwinEventBusService } from "./darwinEventBusService";

export type BusListeners = { readonly [Event in BusEvent]?: BusListener };

/** What an app does on each event, as long as the component is mounted. The table never changes. */
export function useEventBusListeners(listeners: BusListeners): void {
  useEffect(() => {
    const subscriptions = (Object.entries(listeners) as [BusEvent, BusListener][]).map(
      ([event, listener]) => darwinEventBusService.addListener(event, listener),
    );
    return () => {
      for (const subscription of subscriptions) subscription.remove();
    };
  }, [listeners]);
}
