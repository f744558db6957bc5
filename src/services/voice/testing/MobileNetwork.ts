import { connect, createServer, type Socket } from "node:net";
import { onTestFinished } from "vitest";

interface Connection {
  phone: Socket;
  server: Socket;
}

/** Lies between the phone and the server. Like a mobile network, it can stop without closing. */
export class MobileNetwork {
  isServerDown = false;
  /** Whether new connections open, but nothing passes through them until `resume`. */
  isStalled = false;
  /** The phone's ends of all its connections, in the order in which it opened them. */
  readonly opened: Socket[] = [];
  #connections: Connection[] = [];

  /** Resolves to the address under which the phone reaches the server. */
  async start(serverUrl: string): Promise<string> {
    const port = Number(new URL(serverUrl).port);
    const listener = createServer((phone) => this.#accept(phone, port));
    onTestFinished(() => {
      for (const phone of this.opened) phone.destroy();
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
    this.#connections.push({ phone, server });
    if (!this.isStalled) phone.pipe(server).pipe(phone);
  }

  /** From now on, nothing passes through the open connections, and neither end learns of it. */
  dropSilently(): void {
    for (const { phone, server } of this.#connections) {
      phone.unpipe();
      server.unpipe();
    }
    this.#connections = [];
  }

  /** Closes the connections. */
  cut() {
    for (const phone of this.opened) phone.destroy();
  }

  resume(): void {
    this.isStalled = false;
    for (const { phone, server } of this.#connections) phone.pipe(server).pipe(phone);
  }
}
