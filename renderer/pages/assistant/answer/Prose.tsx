/*
 * Renders the text of an answer as paragraphs, headings and lists, with bold runs inside them. The
 * text is only ever passed to React as strings, which it escapes, so tags in an answer appear as
 * written.
 */
import { memo } from 'react';

import { boldRuns, proseBlocks } from './proseBlocks.ts';

/**
 * Bold runs stand at the odd places: "up **5%** now" is split into "up ", "5%" and " now", and
 * only place 1 becomes strong.
 */
const inline = (text: string) =>
  boldRuns(text).map((run, place) => (place % 2 ? <strong key={place}>{run}</strong> : run));

/** The model's words. Nothing in them becomes a link or markup of the page. */
export const Prose = memo(function Prose({ text, streaming }: { text: string; streaming: boolean }) {
  // For a list, `block.kind` is itself the tag, `ul` or `ol`. The other kinds are told apart by
  // `data-kind`.
  return (
    <div className="ai-prose" dir="auto" data-streaming={streaming ? '' : undefined}>
      {proseBlocks(text).map((block, place) =>
        'items' in block ? (
          <block.kind key={place}>
            {block.items.map((item, line) => (
              <li key={line}>{inline(item)}</li>
            ))}
          </block.kind>
        ) : (
          <p key={place} data-kind={block.kind}>
            {inline(block.text)}
          </p>
        ),
      )}
    </div>
  );
});
