/*
 * Attaches sales, invoices and expenses to a project and detaches them again. Both functions make
 * their change inside changeProject, so they return the whole project as it stands afterwards.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { PROJECT_LINK_KINDS } from '../../../shared/projects/projects.ts';
import type { ServiceContext } from '../../context.ts';
import { requireRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { invalid } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { changeProject } from './projects.ts';
import type { ProjectDetail } from './records.ts';

const LINK_TABLE = { sale: 'sales', invoice: 'invoices', expense: 'expenses' } as const;

/** A link holds the record's uuid, which is the same on every computer. Linking twice leaves one link. */
export function linkRecord(ctx: ServiceContext, input: ChannelData<'projects.link'>): ProjectDetail {
  const { project_id, record_id } = input;
  return changeProject(ctx, project_id, () => {
    // The kind is searched for in the list because a plain key lookup in LINK_TABLE would also
    // find inherited names such as "constructor".
    const kind = PROJECT_LINK_KINDS.find((known) => known === input.kind);
    if (!kind) throw invalid(msg('errors.projects.bad_link'));
    const record = requireRow(ctx, LINK_TABLE[kind], record_id, msg('errors.projects.link_missing'));
    ctx.db
      .prepare(
        `INSERT INTO project_links (project_id, kind, record_uuid, created_at) VALUES (?, ?, ?, ?)
         ON CONFLICT DO NOTHING`,
      )
      .run(project_id, kind, record.uuid, now());
    audit(ctx, 'project.linked', 'project', project_id, null, { kind, record_id });
  });
}

/**
 * The id is that of the link, not of the record, and the project is read from that row first. Only
 * the link is deleted; the sale, invoice or expense stays.
 */
export function unlinkRecord(ctx: ServiceContext, id: number): ProjectDetail {
  const { project_id } = requireRow(ctx, 'project_links', id, msg('errors.projects.link_missing'));
  return changeProject(ctx, project_id, () =>
    ctx.db.prepare('DELETE FROM project_links WHERE id = ?').run(id),
  );
}
