/*
 * Turns counts from the dashboard summary into a row of buttons, each leading to the screen where
 * the matter is dealt with. A table holds the possible alerts, and those that don't apply are
 * filtered out before anything is drawn.
 */
import { ArrowRight, CalendarClock, PackageX, TriangleAlert } from 'lucide-react';
import { useNavigate } from 'react-router';
import type { DashboardSummary } from '../../../main/services/dashboard/records.ts';
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { mayOpen } from '../../core/pages.ts';
import { Icon, type IconType, Row } from '../../kit/index.ts';

export function Alerts({ summary }: { summary: DashboardSummary }) {
  const { t } = useT();
  const navigate = useNavigate();
  const { moduleOn } = useApp();
  // Each entry holds the text key, module, count, tone, icon and path, in that order, and both the
  // filter and the map below read them by position. An alert needs its module on, a count above 0
  // and a page the user may open: 3 low items with inventory switched off show nothing. The const
  // assertion keeps the keys literal, so the translation key built from them can be type-checked.
  const alerts = (
    [
      ['low_stock', 'inventory', summary.low_stock, 'warn', PackageX, '/inventory?filter=low'],
      ['expired', 'pharmacy', summary.expired, 'bad', CalendarClock, '/inventory/batches?tab=expiry'],
      ['expiring', 'pharmacy', summary.expiring_soon, 'warn', CalendarClock, '/inventory/batches?tab=expiry'],
      ['repair_approval', 'repair', summary.repair.awaiting_approval, 'warn', TriangleAlert, '/repair'],
      ['laundry_overdue', 'laundry', summary.laundry.overdue, 'bad', TriangleAlert, '/laundry'],
      ['deliveries_failed', 'delivery', summary.deliveries.failed, 'warn', TriangleAlert, '/deliveries'],
    ] as const
  ).filter(([, module, count, , , path]) => moduleOn(module) && count > 0 && mayOpen(path));
  // Leaves out the row itself, so an empty one takes no room on the dashboard.
  if (alerts.length === 0) return null;
  return (
    <Row>
      {alerts.map(([key, , count, tone, icon, path]) => (
        <Alert
          key={key}
          tone={tone}
          icon={icon}
          label={t(`dashboard.alert.${key}`, { count })}
          onClick={() => navigate(path)}
        />
      ))}
    </Row>
  );
}

type AlertProps = { tone: 'warn' | 'bad'; icon: IconType; label: string; onClick(): void };

function Alert({ tone, icon, label, onClick }: AlertProps) {
  return (
    <button type="button" className="dashboard-alert" data-tone={tone} onClick={onClick}>
      <Icon icon={icon} size={16} />
      {label}
      <Icon icon={ArrowRight} size={14} />
    </button>
  );
}
