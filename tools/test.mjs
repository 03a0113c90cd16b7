// `npm test`: installs what is missing and runs every check, to the last one even when one fails.
import { existsSync, readFileSync, rmSync } from 'node:fs';
import { availableParallelism } from 'node:os';
import { join, relative } from 'node:path';
import {
  installBrowser,
  installPackages,
  installSystemPackages,
  isOnPath,
  projectNode,
  root,
  run,
} from './setup.mjs';

installPackages();
installBrowser();
const tools = { Xvfb: 'xvfb', openbox: 'openbox', xdotool: 'xdotool', 'dbus-daemon': 'dbus' };
const missing = Object.keys(tools).filter((program) => !isOnPath(program));
if (process.platform === 'linux' && missing.length > 0) {
  const names = missing.map((program) => tools[program]);
  installSystemPackages(names, 'The real-window tests run on a virtual display.');
}

// The whole run has the computer to itself. A journey keeps about two cores busy.
// `--maxWorkers` wouldn't reach the projects of vitest.config.ts.
process.env.VITEST_MAX_WORKERS ??= String(Math.max(2, Math.min(4, availableParallelism() >> 1)));
const counts = { passed: 0, failed: 0, skipped: 0 };
const failures = [];
/** What each failed test said. It is repeated at the end, where a log that was cut short still has it. */
const reasons = [];

function check(name, command, args) {
  console.log(`\n── ${name}`);
  if (run(command, args) !== 0) failures.push(name);
}

/** Vitest tells a file how many tests it ran. */
function runTests(name, ...args) {
  const results = join(root, 'dist', 'test-results.json');
  rmSync(results, { force: true });
  const vitest = join(root, 'node_modules', 'vitest', 'vitest.mjs');
  check(name, projectNode, [
    ...[vitest, 'run', '--reporter=default', '--reporter=json', `--outputFile.json=${results}`],
    ...args,
  ]);
  if (!existsSync(results)) return;
  const { numPassedTests, numFailedTests, numPendingTests, testResults } = JSON.parse(
    readFileSync(results, 'utf8'),
  );
  counts.passed += numPassedTests;
  counts.failed += numFailedTests;
  counts.skipped += numPendingTests;
  for (const file of testResults.filter(({ status }) => status === 'failed')) {
    const failed = file.assertionResults.filter(({ status }) => status === 'failed');
    // A file that could not be loaded, or failed outside its tests, has only a message of its own.
    const said = failed.map(({ fullName, failureMessages }) => `${fullName}\n${failureMessages.join('\n')}`);
    for (const text of said.length > 0 ? said : [file.message]) {
      reasons.push(`✗ ${relative(root, file.name)}: ${text.split('\n').slice(0, 40).join('\n')}`);
    }
  }
}

const npmScript = (name) => [projectNode, ['--run', name]];
check('Types', ...npmScript('check'));
check('Lint', ...npmScript('lint'));
runTests('Tests');
runTests('Journeys in the real windows', '--config', 'vitest.journeys.config.ts');

for (const reason of reasons) console.log(`\n${reason}`);
console.log(failures.length > 0 ? `\nNot in order: ${failures.join(', ')}\n` : '\nEverything is in order.\n');
console.log(`${counts.passed} passed, ${counts.failed} failed, ${counts.skipped} skipped`);
process.exit(failures.length > 0 ? 1 : 0);
