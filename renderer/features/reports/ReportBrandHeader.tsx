import { useApp, useSettings } from '../../core/app.ts';
import { dateTime, dotted } from '../../core/formatting.ts';
import { BrandMark } from '../../kit/index.ts';
import './reportBrand.css';

/** The business's name and logo at the top of a printed report. The screen doesn't show it. */
export function ReportBrandHeader({ title }: { title?: string }) {
  const settings = useSettings();
  const organization = useApp((app) => app.organization);
  if (!settings.branding.show_on_reports) return null;
  return (
    <div className="report-brand">
      <BrandMark placement="reports" theme="light" size={44} radius={10} />
      <div>
        <strong>{organization?.name || settings.business_name || 'Zorvaline'}</strong>
        <p>{dotted(title, dateTime(new Date()))}</p>
      </div>
    </div>
  );
}
