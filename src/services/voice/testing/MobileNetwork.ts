import { connect, createServer, type Socket } from "node:net";
import { onTestFinished } from "vitest";

interface Connection {
  phoneSocket: Socket;
  serverSocket: Socket;
}

/**
 * Simulates a mobile network between the simulated phone and the development server. The network
 * can drop connections without closing them.
 */
export class MobileNetwork {
  /** Whether new connections are closed immediately. */
  isServerDown = false;
  /** Whether new connections transfer no data until `resumeStalledConnections` is called. */
  isStalled = false;
  /** The phone's sockets of all connections, in the order in which they were opened. */
  readonly phoneSockets: Socket[] = [];
  #connections: Connection[] = [];
  #stalledConnections: Connection[] = [];

  /** Starts the network. Returns the URL at which the phone can reach the server. */
  async start(serverUrl: string): Promise<string> {
    const port = Number(new URL(serverUrl).port);
    const listener = createServer((phoneSocket) => this.#acceptConnection(phoneSocket, port));
    onTestFinished(() => {
      this.closeAllConnections();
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

  closeAllConnections(): void {
    for (const phoneSocket of this.phoneSockets) phoneSocket.destroy();
  }

  /** Stops the data transfer on all open connections, without notifying either end. */
  stallOpenConnections(): void {
    for (const { phoneSocket, serverSocket } of this.#connections) {
      phoneSocket.unpipe();
      serverSocket.unpipe();
    }
    this.#connections = [];
  }

  resumeStalledConnections(): void {
    for (const { phoneSocket, serverSocket } of this.#stalledConnections)
      phoneSocket.pipe(serverSocket).pipe(phoneSocket);
    this.#stalledConnections = [];
  }
}
