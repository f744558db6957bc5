import * as v from "valibot";
import type { ImportantNotification } from "../../foundation/native/stored/ImportantNotification";
import { optionalOrNull } from "./responseSchemas";

const OptionalTextSchema = optionalOrNull(v.string());

const PlatformContentSchema = v.looseObject({
  type: OptionalTextSchema,
  priority: OptionalTextSchema,
  display: optionalOrNull(
    v.looseObject({
      title: v.string(),
      description: OptionalTextSchema,
      icon: OptionalTextSchema,
      iconColor: OptionalTextSchema,
    }),
  ),
  behavior: optionalOrNull(
    v.looseObject({
      duration: optionalOrNull(v.number()),
      closable: optionalOrNull(v.boolean()),
      closeOnAction: optionalOrNull(v.boolean()),
      interruptSession: optionalOrNull(v.boolean()),
    }),
  ),
  actions: optionalOrNull(
    v.looseObject({
      primary: optionalOrNull(
        v.looseObject({
          text: v.string(),
          type: OptionalTextSchema,
          action: v.looseObject({ type: v.string(), value: OptionalTextSchema }),
        }),
      ),
    }),
  ),
  conditions: optionalOrNull(
    v.looseObject({ minAppVersion: OptionalTextSchema, maxAppVersion: OptionalTextSchema }),
  ),
});

/**
 * If the content for one platform is invalid, ignore only that content, so that the notification
 * still works on the other platform.
 */
const OptionalPlatformContentSchema = v.fallback(optionalOrNull(PlatformContentSchema), undefined);

const ImportantNotificationSchema = v.looseObject({
  type: OptionalTextSchema,
  priority: OptionalTextSchema,
  ios: OptionalPlatformContentSchema,
  android: OptionalPlatformContentSchema,
});

/** Converts an invalid notification to undefined, so that the rest of the response stays valid. */
export const OptionalImportantNotificationSchema: v.GenericSchema<
  unknown,
  ImportantNotification | undefined
> = v.fallback(v.optional(ImportantNotificationSchema), undefined);
