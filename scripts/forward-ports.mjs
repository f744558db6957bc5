// Phone and server listen on the loopback address alone, which a container's ports do
// not reach: this passes on what comes to the container's own address.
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
