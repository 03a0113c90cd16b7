import type { ServiceContext } from '../../context.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { letterhead } from '../documents/letterhead.ts';
import { sampleDocumentHtml } from '../documents/samples.ts';
import type { DocumentPreview } from '../settings/records.ts';
import { documentPaper } from './documentPaper.ts';

/** A sample of a kind of document, on the paper that a choice leads to. The choice need not be saved. */
export function previewDocument(
  ctx: ServiceContext,
  { document, paper: choice }: ChannelData<'settings.previewDocument'>,
): DocumentPreview {
  const paper = documentPaper(ctx, document, {}, choice);
  const { organization, currency, settings, t } = letterhead(ctx);
  const html = sampleDocumentHtml(document, paper, {
    business: organization,
    currency,
    receipt: settings,
    t,
  });
  return { paper, html };
}
