/*
 * Asks the person at the computer for a fingerprint or a face through a short script in a separate
 * process: `osascript` on macOS, PowerShell on Windows. `createBiometric` picks the variant by
 * platform, and any other system gets one that refuses. `status` finds out whether a prompt is
 * possible without showing one; `verify` shows it. Both compare the script's output with one exact
 * word, so any other output counts as a no.
 */
import { english } from '../../shared/i18n/english.ts';
import type { BiometricStatus } from '../platform/records.ts';
import { powershell, quoteForPowershell, runProgram } from './shell/run.ts';

interface Biometric {
  status(): Promise<BiometricStatus>;
  verify(reason: string): Promise<boolean>;
}

/** The system's own prompt for a fingerprint or a face. A prompt that can't be shown is one that nobody passed. */
export function createBiometric(): Biometric {
  if (process.platform === 'darwin') return touchId;
  if (process.platform === 'win32') return windowsHello;
  const status = { available: false, method: 'none', label: 'Fingerprint or face' } as const;
  return {
    status: async () => ({ ...status, reason: english('errors.unavailable.biometric_system') }),
    verify: async () => false,
  };
}

const LOCAL_AUTHENTICATION = "ObjC.import('LocalAuthentication');const context=$.LAContext.alloc.init;";

const touchId: Biometric = {
  async status(): Promise<BiometricStatus> {
    const script = `${LOCAL_AUTHENTICATION}context.canEvaluatePolicyError(1,null)`;
    const { output } = await runProgram('osascript', ['-l', 'JavaScript', '-e', script], { timeout: 15_000 });
    if (output === 'true') return { available: true, method: 'touch_id', label: 'Touch ID' };
    return {
      available: false,
      method: 'none',
      label: 'Touch ID',
      reason: english('errors.unavailable.touch_id'),
    };
  },
  async verify(reason) {
    // The reply arrives later, so the script turns the run loop in steps of 0.1 seconds until
    // `passed` is no longer null. Without the loop it would end before the person has answered.
    const script = `${LOCAL_AUTHENTICATION}function run(argv){let passed=null;
      context.evaluatePolicyLocalizedReasonReply(1,argv[0],(ok)=>{passed=ok});
      while(passed===null)$.NSRunLoop.currentRunLoop.runUntilDate($.NSDate.dateWithTimeIntervalSinceNow(0.1));
      return passed?'passed':'refused'}`;
    // The reason travels as an argument and reaches `run` as `argv[0]`, so quotes in it can't
    // break the script.
    const args = ['-l', 'JavaScript', '-e', script, reason];
    return (await runProgram('osascript', args, { timeout: 120_000 })).output === 'passed';
  },
};

/** Windows Runtime operations answer later; PowerShell has to be taught to wait for them. */
const USER_CONSENT = `
Add-Type -AssemblyName System.Runtime.WindowsRuntime
[void][Windows.Security.Credentials.UI.UserConsentVerifier,Windows.Security.Credentials.UI,ContentType=WindowsRuntime]
function Wait-For($operation, $type) {
  $method = [System.WindowsRuntimeSystemExtensions].GetMethods() | Where-Object {
    $_.Name -eq 'AsTask' -and $_.GetParameters().Count -eq 1 -and
    $_.GetParameters()[0].ParameterType.Name -eq 'IAsyncOperation\`1' } | Select-Object -First 1
  $task = $method.MakeGenericMethod($type).Invoke($null, @($operation))
  [void]$task.Wait(-1)
  "$($task.Result)"
}
`;
const VERIFIER = '[Windows.Security.Credentials.UI.UserConsentVerifier]';

const windowsHello: Biometric = {
  async status(): Promise<BiometricStatus> {
    const type = '[Windows.Security.Credentials.UI.UserConsentVerifierAvailability]';
    // `Wait-For` needs the result type because `AsTask` is generic, and it prints the result's
    // name, such as `Available`.
    const script = `${USER_CONSENT}Wait-For (${VERIFIER}::CheckAvailabilityAsync()) (${type})`;
    if ((await powershell(script, 15_000)) === 'Available') {
      return { available: true, method: 'windows_hello', label: 'Windows Hello' };
    }
    return {
      available: false,
      method: 'none',
      label: 'Windows Hello',
      reason: english('errors.unavailable.windows_hello'),
    };
  },
  async verify(reason) {
    const type = '[Windows.Security.Credentials.UI.UserConsentVerificationResult]';
    // Here the reason becomes part of the script's text, so it has to be quoted for PowerShell.
    const asked = `${VERIFIER}::RequestVerificationAsync(${quoteForPowershell(reason)})`;
    // A person needs time to answer, hence two minutes instead of the 15 seconds for `status`. A
    // cancelled prompt prints another name and gives false.
    return (await powershell(`${USER_CONSENT}Wait-For (${asked}) (${type})`, 120_000)) === 'Verified';
  },
};
