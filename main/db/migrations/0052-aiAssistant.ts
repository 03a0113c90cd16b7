/*
 * Creates the tables for assistant conversations and their messages, then adds two permissions and
 * grants them. The permissions are added before the grants that name them. A conversation belongs
 * to one user, and its messages point back to it through conversation_id.
 */
import type { Migration } from '../migrate.ts';
import { addPermissions, grantToHolders, grantToRole } from './permissions.ts';

/** Conversations with the assistant; they stay on this computer. */
export const aiAssistant: Migration = {
  id: 52,
  name: 'ai_assistant',
  up(db) {
    db.exec(SCHEMA);
    addPermissions(db, 'AI assistant', {
      'ai.use': 'Ask the AI assistant about the figures this person can already see',
      'ai.manage': 'Switch the AI assistant on for the business, after reading what it sends',
    });
    // Asking follows the existing dashboard.view permission, while managing goes to two roles
    // named by their code.
    grantToHolders(db, ['dashboard.view'], 'ai.use');
    grantToRole(db, 'administrator', 'ai.manage');
    grantToRole(db, 'owner', 'ai.manage');
  },
};

/**
 * Removing a conversation row takes its messages with it through the cascade, but setting
 * deleted_at leaves them in place. A role or status outside the CHECK lists makes the insert fail.
 */
const SCHEMA = `
CREATE TABLE ai_conversations (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  user_id INTEGER NOT NULL REFERENCES users(id), -- its owner, the only person who sees it
  title TEXT NOT NULL DEFAULT '',
  mask_json TEXT NOT NULL DEFAULT '{}',
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  deleted_at TEXT
);
CREATE INDEX idx_ai_conversations_user ON ai_conversations (user_id, deleted_at, updated_at);

CREATE TABLE ai_messages (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  conversation_id INTEGER NOT NULL REFERENCES ai_conversations(id) ON DELETE CASCADE,
  turn_id TEXT NOT NULL,
  role TEXT NOT NULL CHECK (role IN ('user', 'assistant')),
  content TEXT NOT NULL DEFAULT '',
  model_content TEXT NOT NULL DEFAULT '', -- the text as the model saw it, names masked
  steps_json TEXT NOT NULL DEFAULT '[]',
  charts_json TEXT NOT NULL DEFAULT '[]',
  status TEXT NOT NULL DEFAULT 'done' CHECK (status IN ('streaming', 'done', 'stopped', 'error')),
  error_code TEXT,
  input_tokens INTEGER NOT NULL DEFAULT 0,
  output_tokens INTEGER NOT NULL DEFAULT 0,
  created_at TEXT NOT NULL
);
CREATE INDEX idx_ai_messages_conversation ON ai_messages (conversation_id, id);
`;
