import { TaskQueue } from "../../../../foundation/tasks/TaskQueue";

/**
 * How long to ignore returns to the foreground after receiving a link. The link itself brings the
 * app to the foreground and opens a screen.
 */
const RECENT_LINK_DURATION_MS = 1000;

const queue = new TaskQueue();
let lastLinkTime = Number.NEGATIVE_INFINITY;

/**
 * Runs navigation tasks one at a time, in order. If several links arrive, the last one determines
 * the visible screen.
 */
export const routeQueue = {
  run: (task: () => Promise<void>): Promise<void> => queue.run(task),

  markLinkReceived(): void {
    lastLinkTime = performance.now();
  },

  hasRecentLink: (): boolean => performance.now() - lastLinkTime < RECENT_LINK_DURATION_MS,

  clearRecentLink(): void {
    lastLinkTime = Number.NEGATIVE_INFINITY;
  },
};
