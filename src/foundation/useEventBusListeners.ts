import { useEffect } from "react";
import { type BusEvent, type BusListener, darwinEventBusService } from "./darwinEventBusService";

export type BusListeners = { readonly [Event in BusEvent]?: BusListener };

/**
 * Subscribes to events from the event bus while the component is mounted. `listeners` should be a
 * constant, because each new object causes a new subscription.
 */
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
