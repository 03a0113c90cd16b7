// `npm start`: installs what is missing, bundles what changed and opens the program.
import { spawn } from 'node:child_process';
import { join } from 'node:path';
import {
  buildWhatChanged,
  installBrowser,
  installPackages,
  projectNode,
  root,
  stop,
  thriftyMemory,
} from './setup.mjs';

const args = process.argv.slice(2);
const { DISPLAY, WAYLAND_DISPLAY } = process.env;

if (process.platform === 'linux' && !DISPLAY && !WAYLAND_DISPLAY && !args.includes('--headless')) {
  stop(
    'Zorvaline needs a screen: start it in a desktop session, or on a virtual one with `xvfb-run -a npm start`.',
  );
}
// The packages come first because they bring the Node that runs the build. A step that fails for
// good exits here, before the program is spawned.
installPackages();
installBrowser();
buildWhatChanged();

const program = spawn(
  projectNode,
  ['--enable-source-maps', '--report-exclude-env', join(root, 'dist', 'main', 'main.js'), ...args],
  {
    stdio: 'inherit',
    env: { ...process.env, ...thriftyMemory, NODE_COMPILE_CACHE: join(root, 'dist', 'cache') },
  },
);
// Listening replaces Node's default of ending at once, so this process outlives the signal until
// the program has exited.
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => program.kill(signal));
// A program ended by a signal has a null code: (null, 'SIGTERM') becomes 1.
program.on('exit', (code, signal) => process.exit(code ?? (signal ? 1 : 0)));
