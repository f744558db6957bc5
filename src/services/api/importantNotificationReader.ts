import * as v from "valibot";
import type { ImportantNotification } from "../../foundation/native/stored/ImportantNotification";
import { optional } from "./replies";

const text = optional(v.string());

const Part = v.looseObject({
  type: text,
  priority: text,
  display: optional(
    v.looseObject({ title: v.string(), description: text, icon: text, iconColor: text }),
  ),
  behavior: optional(
    v.looseObject({
      duration: optional(v.number()),
      closable: optional(v.boolean()),
      closeOnAction: optional(v.boolean()),
      interruptSession: optional(v.boolean()),
    }),
  ),
  actions: optional(
    v.looseObject({
      primary: optional(
        v.looseObject({
          text: v.string(),
          type: text,
          action: v.looseObject({ type: v.string(), value: text }),
        }),
      ),
    }),
  ),
  conditions: optional(v.looseObject({ minAppVersion: text, maxAppVersion: text })),
});

/** What only the other platform shows must not hide this one's. */
const part = v.fallback(optional(Part), undefined);

const Notice = v.looseObject({ type: text, priority: text, ios: part, android: part });

/** A notice that cannot be read is none. */
export const importantNotificationReader: v.GenericSchema<
  unknown,
  ImportantNotification | undefined
> = v.fallback(v.optional(Notice), undefined);
