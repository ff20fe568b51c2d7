import { type AddressInfo, connect, createServer } from 'node:net';

/** Stands between one page and the server, and counts the bytes that pass. */
export interface Meter {
  /** The page's way to the server. */
  readonly url: string;
  up: number;
  down: number;
  close(): void;
}

export async function openMeter(server: string): Promise<Meter> {
  const { port, hostname } = new URL(server);
  const door = createServer((page) => {
    const line = connect(Number(port), hostname);
    page.on('data', ({ length }) => {
      meter.up += length;
    });
    line.on('data', ({ length }) => {
      meter.down += length;
    });
    page.pipe(line).pipe(page);
    page.on('error', () => line.destroy());
    line.on('error', () => page.destroy());
  });
  await new Promise<void>((done) => door.listen(0, hostname, done));
  const url = `http://${hostname}:${(door.address() as AddressInfo).port}`;
  const meter: Meter = { url, up: 0, down: 0, close: () => void door.close() };
  return meter;
}
