import { useCallback, useState } from 'react';
import type { ErrorCode } from '../../../shared/errorCodes.ts';
import { errorCode, type PosError } from '../../core/refusals.ts';

type Question<Seen, Said> = { seen: Seen; answer: (said: Said | null) => void };

/**
 * Sends a request that is refused with this code where only people know something about its cash, and then once more with what they
 * say. When they close the question, nothing is done and the refusal stands.
 */
export function useQuestion<Seen, Said>(code: ErrorCode) {
  const [question, setQuestion] = useState<Question<Seen, Said> | null>(null);
  const asking = useCallback(
    async <Answer>(send: (said: Said | 'ask') => Promise<Answer>): Promise<Answer> => {
      try {
        return await send('ask');
      } catch (failure) {
        if (errorCode(failure) !== code) throw failure;
        const seen = (failure as PosError).details as Seen;
        const said = await new Promise<Said | null>((answer) => setQuestion({ seen, answer }));
        setQuestion(null);
        if (said === null) throw failure;
        return send(said);
      }
    },
    [code],
  );
  return { question, asking };
}
