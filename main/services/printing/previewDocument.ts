import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { notFound } from '../../errors.ts';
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
  if (html === null) throw notFound(msg('errors.receipt.no_sample'));
  return { paper, html };
}
