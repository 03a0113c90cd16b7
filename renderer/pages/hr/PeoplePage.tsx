import type { ComponentType } from 'react';
import type { PermissionCode } from '../../../shared/permissions/catalog.ts';
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { Page } from '../../features/page/index.ts';
import { usePageTabs } from '../../kit/index.ts';
import { AttendanceActions, AttendanceTab } from './AttendanceTab.tsx';
import { DocumentsTab } from './documents/DocumentsTab.tsx';
import { BookLeaveButton, LeaveTab } from './leave/LeaveTab.tsx';
import { PeopleActions, PeopleTab } from './people/PeopleTab.tsx';
import { PerformanceTab } from './performance/PerformanceTab.tsx';
import { RecruitmentTab } from './recruitment/RecruitmentTab.tsx';
import { HrSetup } from './setup/HrSetup.tsx';
import './hr.css';

type HrTab = {
  key: 'people' | 'leave' | 'attendance' | 'performance' | 'recruitment' | 'documents' | 'setup';
  /** Offered to holders of any of these; without them, to everybody. */
  anyOf?: readonly PermissionCode[];
  Content: ComponentType;
  /** The tab's buttons in the page's heading. */
  Actions?: ComponentType;
};

const PEOPLE: HrTab = { key: 'people', anyOf: ['hr.view'], Content: PeopleTab, Actions: PeopleActions };

// biome-ignore format: one tab a line
const OTHER_TABS: readonly HrTab[] = [
  { key: 'leave', Content: LeaveTab, Actions: BookLeaveButton },

  { key: 'attendance', anyOf: ['attendance.view', 'hr.view'], Content: AttendanceTab, Actions: AttendanceActions },

  { key: 'performance', Content: PerformanceTab },
  { key: 'recruitment', anyOf: ['recruitment.manage'], Content: RecruitmentTab },

  { key: 'documents', anyOf: ['hr.view', 'hr.documents'], Content: DocumentsTab },
  { key: 'setup', anyOf: ['hr.manage', 'leave.manage'], Content: HrSetup },
];

/** The route needs no permission, because notifications send leave approvers and reviewers to their tabs. */
export default function PeoplePage() {
  const { t } = useT();
  const can = useApp((app) => app.can);
  const labelled = (tab: HrTab) => ({ ...tab, label: t(`hr.tab.${tab.key}`) });
  const tabs = usePageTabs([labelled(PEOPLE), ...OTHER_TABS.map(labelled)]);
  const offered = [PEOPLE, ...OTHER_TABS].filter(({ anyOf }) => anyOf?.some((code) => can(code)) ?? true);
  // Whoever may not see the employees starts at the first tab that is theirs.
  const shown = offered.find(({ key }) => key === tabs.active) ?? offered[0]!;
  const { Content, Actions } = shown;

  return (
    <Page
      title={t('hr.title')}
      description={t('hr.description')}
      tabs={{ ...tabs, active: shown.key, tabs: offered.map(labelled) }}
      actions={Actions && <Actions />}
    >
      <Content />
    </Page>
  );
}
