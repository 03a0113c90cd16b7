/** Longer than any sound, so that none is cut short and goes on at the next one. */
const REST_AFTER_MS = 10_000;

/**
 * An audio context renders silence for as long as it runs, which costs an idle window more than everything else in it.
 * Call the function after each sound: the context is suspended once it has been quiet, and must be resumed for the next.
 */
export function restWhenQuiet(output: Pick<AudioContext, 'suspend'>, resting = () => {}): () => void {
  let timer: ReturnType<typeof setTimeout>;
  return () => {
    clearTimeout(timer);
    timer = setTimeout(() => {
      resting();
      output.suspend().catch(() => {});
    }, REST_AFTER_MS);
  };
}
