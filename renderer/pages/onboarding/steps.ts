import type { ReactNode } from 'react';
import type { Answers } from './answers.ts';

export type StepProps = {
  answers: Answers;
  change: (patch: Partial<Answers>) => void;
  /** What is wrong with a field that the person has left. */
  problem: (field: keyof Answers) => ReactNode;
};
