/*
 * Lists the recorded versions of one profile with their values, prints a card for any of them, and
 * compares two. The ticked ids are the only state of its own: they drive the checkboxes and, once
 * there are two, the query of the comparison. The parent keys this component by profile, so the
 * ticks start empty for each person.
 */
import { Printer } from 'lucide-react';
import { useState } from 'react';
import type { MeasurementVersion } from '../../../main/services/atelier/measurements/records.ts';
import { call } from '../../core/calls.ts';
import { date, dotted, number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { measureWord, usePrintDocument } from '../../features/atelier/index.ts';
import { Button, Checkbox, Loaded, Section, Table, TitledCard } from '../../kit/index.ts';

/** Every version of one person's measurements, and a comparison of the two that were ticked last. */
export function ProfileHistory({ id }: { id: number }) {
  const words = useT();
  const { t } = words;
  const profile = useQuery('atelier.profile', { id }).data;
  const { print, dialog } = usePrintDocument();
  // Ids of the ticked versions in the order they were ticked, not by age, and never more than two.
  const [ticked, setTicked] = useState<number[]>([]);
  // Stays below the hooks, because React needs the same hooks to run on each render, with or
  // without a loaded profile.
  if (!profile) return null;

  // With fewer than two ticks b is undefined, and the comparison is not rendered.
  const [a, b] = ticked;
  // Ticking keeps only the last earlier tick and adds the new one, so a third tick pushes out the
  // oldest. With 3 and 5 ticked, ticking 8 leaves 5 and 8; unticking 5 then leaves 8 alone.
  const tick = (version: number, on: boolean) =>
    setTicked(on ? [...ticked.slice(-1), version] : ticked.filter((it) => it !== version));
  // The first argument describes the print job and ties it to the version, so version 12 gets the
  // reference MEAS-12. The card's HTML is requested inside the callback, which leaves it to the
  // print function when to fetch it.
  const printCard = ({ id: version_id }: MeasurementVersion) =>
    print(
      {
        jobType: 'report',
        title: t('fashion.measure.print_title', { label: profile.label }),
        reference: `MEAS-${version_id}`,
        source: 'measurement_version',
        sourceId: version_id,
      },
      async () => (await call('atelier.measurementCard', { version_id })).html,
    );

  // The hint about ticking two versions appears only when there is more than one to compare. The
  // dialog that comes with the print function has to be rendered here as well, or it could not be
  // shown.
  return (
    <TitledCard
      title={`${profile.label} · ${profile.template_name ?? t('fashion.atelier.measurements_word')}`}
      sub={profile.versions > 1 && t('fashion.measure.tick_two')}
    >
      {profile.versions === 0 && <p className="muted">{t('fashion.groups.not_measured')}</p>}
      {profile.history.map((version) => (
        <div key={version.id} className="measurement-version">
          <header>
            <Checkbox
              aria-labelledby={undefined}
              aria-label={t('fashion.measure.compare_version', { version: version.version_no })}
              label={t('fashion.measure.version', { version: version.version_no })}
              hint={dotted(
                date(version.measured_at),
                t(version.unit === 'cm' ? 'fashion.measure.centimetres' : 'fashion.measure.inches'),
                version.measured_by_name,
              )}
              checked={ticked.includes(version.id)}
              onChange={(on) => tick(version.id, on)}
            />
            <Button size="sm" icon={Printer} onClick={() => printCard(version)}>
              {t('fashion.measure.print_card')}
            </Button>
          </header>
          <dl>
            {version.values.map(({ id, label, value }) => (
              <div key={id}>
                <dt>{measureWord(words, label)}</dt>
                <dd className="num">{number(value)}</dd>
              </div>
            ))}
          </dl>
          {version.notes && <p className="muted">{version.notes}</p>}
        </div>
      ))}
      {a && b && <Comparison a={a} b={b} />}
      {dialog}
    </TitledCard>
  );
}

/**
 * The two ids arrive under the names the query expects, so the props are passed on as its
 * parameters unchanged. The hook sits inside the JSX but still runs on each render, as React
 * requires.
 */
function Comparison(versions: { a: number; b: number }) {
  const words = useT();
  const { t } = words;
  // A null, as for a measurement with no value on one side, shows as a dash. In the column of
  // changes an increase gets a plus sign in front, and neither null nor zero is highlighted as a
  // change.
  const shown = (value: number | null) => (value === null ? '—' : number(value));
  return (
    <Loaded query={useQuery('atelier.compare', versions)}>
      {({ unit, rows }) => (
        <Section title={t('fashion.measure.side_by_side', { unit })}>
          <Table aria-label={t('fashion.measure.comparison')}>
            <thead>
              <tr>
                <th>{t('fashion.measure.measurement')}</th>
                <th className="num">{t('fashion.measure.first')}</th>
                <th className="num">{t('fashion.measure.second')}</th>
                <th className="num">{t('fashion.measure.change')}</th>
              </tr>
            </thead>
            <tbody>
              {rows.map(({ field_code, label, a, b, change }) => (
                <tr key={field_code}>
                  <td>{measureWord(words, label)}</td>
                  <td className="num">{shown(a)}</td>
                  <td className="num">{shown(b)}</td>
                  <td className={change ? 'num measurement-changed' : 'num'}>
                    <bdi dir="ltr">{change && change > 0 ? `+${shown(change)}` : shown(change)}</bdi>
                  </td>
                </tr>
              ))}
            </tbody>
          </Table>
        </Section>
      )}
    </Loaded>
  );
}
