// Opens the gallery of the kit's controls, with changes shown as they are saved.
import { spawn } from 'node:child_process';
import { createServer } from 'vite';
import { findBrowser } from '../main/host/shell/browser.ts';

const server = await createServer({ server: { port: 5140 } });
await server.listen();
const address = `${server.resolvedUrls.local[0]}gallery/gallery.html`;
console.log(`The gallery is at ${address} (Ctrl+C ends it)`);

if (process.env.DISPLAY || process.platform !== 'linux') {
  try {
    const asRoot = process.getuid?.() === 0 ? ['--no-sandbox'] : [];
    spawn(findBrowser(), [...asRoot, address], { stdio: 'ignore', detached: true }).unref();
  } catch {
    console.log('No browser was found to open it in.');
  }
}
