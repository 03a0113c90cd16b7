// `npm run interop`: lets other people's programs judge what ours writes, and installs them first.
// `npm run interop -- hledger` runs one. They are system packages, which is why `npm test` goes without them.
import { installPackages, installSystemPackages, isOnPath, projectNode, run } from './setup.mjs';

/** Each check is the file `tools/interop/<name>.ts`, with a command that it needs and the packages that bring it. */
// biome-ignore format: one check a line, so that additions from two branches merge
const CHECKS = [
  { name: 'cups', command: 'lp', packages: ['cups', 'cups-client', 'cups-filters'] },
  { name: 'linkedTills', command: 'nft', packages: ['iproute2', 'nftables'] },
  { name: 'hledger', command: 'hledger', packages: ['hledger'] },
  { name: 'hledgerYear', command: 'hledger', packages: ['hledger'] },
];

const asked = process.argv[2] ?? '';
const checks = CHECKS.filter(({ name }) => name.includes(asked));
if (checks.length === 0) {
  console.error(`There is no check named ${asked}.`);
  process.exitCode = 1;
}

installPackages();
for (const { name, command, packages } of checks) {
  if (!isOnPath(command)) installSystemPackages(packages, `The check "${name}" needs ${command}.`);
  const passed = run(projectNode, [`tools/interop/${name}.ts`]) === 0;
  console.log(`${name}: ${passed ? 'passed' : 'FAILED'}`);
  if (!passed) process.exitCode = 1;
}
