// Forwards connections from the container's own address to the simulator and the development
// server. Both listen only on the loopback address, which a container's published ports can't
// reach.
import { connect, createServer } from "node:net";
import { networkInterfaces } from "node:os";

const containerInterface = Object.values(networkInterfaces())
  .flat()
  .find(({ internal, family }) => !internal && family === "IPv4");

for (const port of process.argv.slice(2).map(Number)) {
  const server = createServer((externalSocket) => {
    const localSocket = connect(port, "127.0.0.1");
    for (const socket of [externalSocket, localSocket]) {
      socket.on("error", () => {});
      socket.on("close", () => {
        externalSocket.destroy();
        localSocket.destroy();
      });
    }
    externalSocket.pipe(localSocket).pipe(externalSocket);
  });
  server.listen(port, containerInterface?.address);
}
