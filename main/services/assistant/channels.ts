/*
 * Binds the assistant's channels to the functions that answer them, each with the permission and
 * module it needs. Handlers given to handle receive the app, and those that need a person's
 * context take it from there for each request; handlers given to serve receive that context
 * directly. Asking and reading share one rule, settings need a stricter permission, and acting on
 * drafts or briefs belongs to a second module.
 */
import { after, done, handle, serve } from '../../ipc/registry.ts';
import { previewBrief, sendBriefNow } from './brief/dailyBrief.ts';
import { listConversations, renameConversation } from './conversations.ts';
import { aiEngine } from './engine.ts';
import { approveProposal, discardProposal } from './proposals/decisions.ts';
import { listProposals, proposalCard } from './proposals/store.ts';
import { aiStatus, saveSettings, setConsent } from './settings.ts';

export function registerAiHandlers(): void {
  const use = { permission: 'ai.use', module: 'ai_assistant' } as const;
  handle('ai.status', use, aiStatus);
  serve('ai.conversations', use, listConversations);
  handle('ai.conversation', use, (app, { id }) => aiEngine(app).open(app.serviceContext(), id));
  handle('ai.send', use, (app, question) => aiEngine(app).send(app.serviceContext(), question));
  handle('ai.poll', use, (app, { conversation_id }) =>
    aiEngine(app).poll(app.serviceContext(), conversation_id),
  );
  // Stopping returns nothing itself, so the handler supplies the reply.
  handle('ai.stop', use, (app, { conversation_id }) => {
    aiEngine(app).stop(app.serviceContext(), conversation_id);
    return done();
  });
  // Renaming returns nothing either, so the fresh list is the answer.
  serve('ai.rename', use, after(renameConversation, listConversations));
  handle('ai.delete', use, (app, { id }) => aiEngine(app).delete(app.serviceContext(), id));

  const manage = { permission: 'ai.manage', module: 'ai_assistant' } as const;
  handle('ai.consent', manage, setConsent);
  handle('ai.saveSettings', manage, saveSettings);

  // Seeing drafts needs only the assistant's module, while approving or discarding them needs the
  // module below.
  serve('ai.proposals.list', use, listProposals);
  serve('ai.proposals.open', use, (ctx, { id }) => {
    const card = proposalCard(ctx, id);
    return { route: card.route, card };
  });
  const module = 'ai_intelligence';
  handle('ai.proposals.approve', { permission: 'ai.proposals.approve', module, once: true }, approveProposal);
  serve('ai.proposals.discard', { permission: 'ai.use', module }, discardProposal);

  handle('ai.brief.preview', { permission: 'ai.brief.manage', module }, previewBrief);
  handle('ai.brief.sendNow', { permission: 'ai.brief.manage', module }, sendBriefNow);
}
