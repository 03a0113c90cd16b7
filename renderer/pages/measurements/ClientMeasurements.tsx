/*
 * Lets the user pick a client and then shows that client's measured people, the history of one
 * opened person, and the client's details. The chosen client, the opened profile and the state of
 * the measuring drawer live here and are handed down, while the children report back through
 * callbacks. One query keyed by the client's id feeds both the list of people and the details.
 * Changing the client must go through choose, because the opened profile belongs to the client
 * before.
 */
import { Ruler } from 'lucide-react';
import { useState } from 'react';
import type { MeasurementProfile } from '../../../main/services/atelier/measurements/records.ts';
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { type Client, ClientPicker } from '../../features/quickCreate/index.ts';
import {
  ago,
  Badge,
  Button,
  Card,
  EmptyState,
  Loaded,
  openRow,
  Stack,
  TitledCard,
  useAddressFlag,
} from '../../kit/index.ts';
import { ClientDetails } from './ClientDetails.tsx';
import { MeasureDrawer } from './MeasureDrawer.tsx';
import { ProfileHistory } from './ProfileHistory.tsx';

export function ClientMeasurements() {
  const { t } = useT();
  const mayMeasure = useApp((app) => app.can('atelier.measure'));
  const [client, setClient] = useState<Client | null>(null);
  // Set by opening a row in the list and also by the drawer after a save, so the history of the
  // person just measured opens by itself.
  const [openId, setOpenId] = useState<number | null>(null);
  // Null means the drawer is closed, an empty object opens it for a new person, and an object with
  // a profile opens it to measure that person again. The object is spread into the drawer's props.
  const [measuring, setMeasuring] = useState<{ profile?: MeasurementProfile } | null>(null);
  // The 0 only satisfies the parameter's type, since the query is enabled only once a client is
  // chosen.
  const summary = useQuery('atelier.client', { customer_id: client?.id ?? 0 }, { enabled: client !== null });
  // Opens the drawer in the same way as the button for a new person, and does nothing for a user
  // who may not measure.
  useAddressFlag('new', () => mayMeasure && setMeasuring({}));

  // Both the picker on the page and the one in the drawer end here. Without the reset, the history
  // of the former client's person would stay on screen beside the new client.
  function choose(chosen: Client | null) {
    setClient(chosen);
    setOpenId(null);
  }

  // The details wait until the loaded summary is that of the chosen client, so one client's data
  // never appears under another's choice. Their key is the client's id, which makes React build a
  // new form for each client instead of keeping the fields typed for the last one. The history is
  // keyed by profile for the same reason: its ticked versions must not carry over.
  return (
    <div className="client-measurements">
      <TitledCard title={t('fashion.col.client')} className="client-choice">
        <ClientPicker value={client} onChange={choose} autoFocus={!measuring} />
      </TitledCard>
      <Stack className="client-profiles">
        {client ? (
          <TitledCard
            title={t('fashion.measure.people')}
            action={
              mayMeasure && (
                <Button variant="primary" icon={Ruler} onClick={() => setMeasuring({})}>
                  {t('fashion.measure.take')}
                </Button>
              )
            }
          >
            <Loaded query={summary}>
              {({ profiles }) => (
                <Profiles
                  profiles={profiles}
                  openId={openId}
                  onOpen={setOpenId}
                  onMeasure={mayMeasure ? (profile) => setMeasuring({ profile }) : undefined}
                />
              )}
            </Loaded>
          </TitledCard>
        ) : (
          <Card>
            <EmptyState
              icon={Ruler}
              title={t('fashion.measure.choose_client')}
              message={t('fashion.measure.choose_client_message')}
            />
          </Card>
        )}
        {openId && <ProfileHistory key={openId} id={openId} />}
      </Stack>
      {client && summary.data?.client.id === client.id && (
        <ClientDetails key={client.id} summary={summary.data} />
      )}
      {measuring && (
        <MeasureDrawer
          {...measuring}
          client={client}
          onClient={choose}
          onSaved={setOpenId}
          onClose={() => setMeasuring(null)}
        />
      )}
    </div>
  );
}

type ProfilesProps = {
  profiles: MeasurementProfile[];
  openId: number | null;
  onOpen: (id: number) => void;
  /**
   * Left out when the user may not measure, and the rows then have no button for measuring again.
   */
  onMeasure?: (profile: MeasurementProfile) => void;
};

/**
 * A profile may exist without a template or without any recorded version, and each case has its
 * own words in the row. The remeasure badge follows a flag on the profile and is independent of
 * both.
 */
function Profiles({ profiles, openId, onOpen, onMeasure }: ProfilesProps) {
  const { t } = useT();
  if (profiles.length === 0) return <p className="muted">{t('fashion.measure.nobody')}</p>;
  return (
    <ul className="profile-list">
      {profiles.map((profile) => (
        <li key={profile.id} aria-current={profile.id === openId} {...openRow(() => onOpen(profile.id))}>
          <div>
            <strong>{profile.label}</strong>
            <small>
              {profile.template_name ?? t('fashion.measure.no_template')}
              {' · '}
              {profile.latest
                ? t('fashion.measure.version_measured', {
                    version: profile.latest.version_no,
                    ago: ago(profile.latest.measured_at),
                  })
                : t('fashion.groups.not_measured')}
            </small>
          </div>
          {profile.remeasure && <Badge tone="warn">{t('fashion.measure.remeasure')}</Badge>}
          {onMeasure && (
            <Button size="sm" onClick={() => onMeasure(profile)}>
              {t('fashion.measure.again')}
            </Button>
          )}
        </li>
      ))}
    </ul>
  );
}
