import { connect, createServer, type Socket } from "node:net";
import { onTestFinished } from "vitest";

interface Connection {
  phone: Socket;
  server: Socket;
}

/** Connects the phone with the server. Like a mobile network, it can drop connections silently. */
export class MobileNetwork {
  /** Whether new connections are closed at once. */
  isServerDown = false;
  /** Whether nothing passes through new connections until `resume` is called. */
  isStalled = false;
  /** The phone's ends of all its connections, in the order in which it opened them. */
  readonly opened: Socket[] = [];
  #connections: Connection[] = [];
  #stalled: Connection[] = [];

  /** Resolves to the address under which the phone reaches the server. */
  async start(serverUrl: string): Promise<string> {
    const port = Number(new URL(serverUrl).port);
    const listener = createServer((phone) => this.#accept(phone, port));
    onTestFinished(() => {
      this.closeAll();
      listener.close();
    });
    await new Promise<void>((resolve) => listener.listen(0, "127.0.0.1", resolve));
    return `http://127.0.0.1:${(listener.address() as { port: number }).port}`;
  }

  #accept(phone: Socket, port: number): void {
    this.opened.push(phone);
    phone.on("error", () => {});
    if (this.isServerDown) {
      phone.destroy();
      return;
    }
    const server = connect(port, "127.0.0.1");
    server.on("error", () => phone.destroy());
    phone.on("close", () => server.destroy());
    if (this.isStalled) {
      this.#stalled.push({ phone, server });
      return;
    }
    this.#connections.push({ phone, server });
    phone.pipe(server).pipe(phone);
  }

  closeAll(): void {
    for (const phone of this.opened) phone.destroy();
  }

  /** From now on, nothing passes through the open connections, and neither end learns of it. */
  dropSilently(): void {
    for (const { phone, server } of this.#connections) {
      phone.unpipe();
      server.unpipe();
    }
    this.#connections = [];
  }

  resume(): void {
    for (const { phone, server } of this.#stalled) phone.pipe(server).pipe(phone);
    this.#stalled = [];
  }
}
