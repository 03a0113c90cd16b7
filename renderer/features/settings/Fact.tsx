import './settingsCard.css';

/** A value under its label. Several stand side by side in `Columns`. */
export function Fact({ label, value }: { label: string; value: string }) {
  return (
    <dl>
      <dt className="settings-note">{label}</dt>
      <dd className="settings-entry-name">
        <bdi>{value}</bdi>
      </dd>
    </dl>
  );
}
