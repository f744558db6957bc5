// Phone and server listen on the loopback address alone, which a container's ports do
// not reach: this passes on what comes to the container's own address.
import { connect, createServer } from "node:net";
import { networkInterfaces } from "node:os";

const own = Object.values(networkInterfaces())
  .flat()
  .find(({ internal, family }) => !internal && family === "IPv4");

for (const port of process.argv.slice(2).map(Number)) {
  const server = createServer((outside) => {
    const inside = connect(port, "127.0.0.1");
    for (const socket of [outside, inside]) {
      socket.on("error", () => {});
      socket.on("close", () => {
        outside.destroy();
        inside.destroy();
      });
    }
    outside.pipe(inside).pipe(outside);
  });
  server.listen(port, own?.address);
}
