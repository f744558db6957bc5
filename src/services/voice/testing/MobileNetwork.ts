import { connect, createServer, type Socket } from "node:net";
import { onTestFinished } from "vitest";

interface Connection {
  phoneSocket: Socket;
  serverSocket: Socket;
}

/** Connects the phone with the server. Like a mobile network, it can drop connections silently. */
export class MobileNetwork {
  /** Whether new connections are closed at once. */
  isServerDown = false;
  /** Whether nothing passes through new connections until `resume` is called. */
  isStalled = false;
  /** The phone's ends of all its connections, in the order in which it opened them. */
  readonly phoneSockets: Socket[] = [];
  #connections: Connection[] = [];
  #stalledConnections: Connection[] = [];

  /** Resolves to the address under which the phone reaches the server. */
  async start(serverUrl: string): Promise<string> {
    const port = Number(new URL(serverUrl).port);
    const listener = createServer((phoneSocket) => this.#acceptConnection(phoneSocket, port));
    onTestFinished(() => {
      this.closeAll();
      listener.close();
    });
    await new Promise<void>((resolve) => listener.listen(0, "127.0.0.1", resolve));
    return `http://127.0.0.1:${(listener.address() as { port: number }).port}`;
  }

  #acceptConnection(phoneSocket: Socket, port: number): void {
    this.phoneSockets.push(phoneSocket);
    phoneSocket.on("error", () => {});
    if (this.isServerDown) {
      phoneSocket.destroy();
      return;
    }
    const serverSocket = connect(port, "127.0.0.1");
    serverSocket.on("error", () => phoneSocket.destroy());
    phoneSocket.on("close", () => serverSocket.destroy());
    if (this.isStalled) {
      this.#stalledConnections.push({ phoneSocket, serverSocket });
      return;
    }
    this.#connections.push({ phoneSocket, serverSocket });
    phoneSocket.pipe(serverSocket).pipe(phoneSocket);
  }

  closeAll(): void {
    for (const phoneSocket of this.phoneSockets) phoneSocket.destroy();
  }

  /** From now on, nothing passes through the open connections, and neither end learns of it. */
  dropSilently(): void {
    for (const { phoneSocket, serverSocket } of this.#connections) {
      phoneSocket.unpipe();
      serverSocket.unpipe();
    }
    this.#connections = [];
  }

  resume(): void {
    for (const { phoneSocket, serverSocket } of this.#stalledConnections)
      phoneSocket.pipe(serverSocket).pipe(phoneSocket);
    this.#stalledConnections = [];
  }
}
