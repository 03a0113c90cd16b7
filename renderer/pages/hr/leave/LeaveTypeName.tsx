/*
 * Puts a coloured dot before a leave type's name, with no inline background when validColour gives
 * null.
 */
import { validColour } from '../../../kit/index.ts';
import './leave.css';

export function LeaveTypeName({ name, colour }: { name: string; colour: string | null }) {
  return (
    <>
      <span className="leave-dot" style={{ background: validColour(colour) ?? undefined }} />
      {name}
    </>
  );
}
