import { Check } from 'lucide-react';
import { useState } from 'react';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Card, EmptyState, Loaded, Row, Stack, Toggle } from '../../kit/index.ts';
import { ActivityList } from './ActivityList.tsx';

export function FollowUps() {
  const { t } = useT();
  const [mine, setMine] = useState(true);
  const followUps = useQuery('crm.activities', { due_only: true, mine }, { keepPrevious: true });
  return (
    <Stack>
      <Row>
        <Toggle label={t('trades.crm.only_mine')} checked={mine} onChange={setMine} />
      </Row>
      <Card>
        <Loaded query={followUps}>
          {(items) =>
            items.length > 0 ? (
              <ActivityList items={items} />
            ) : (
              <EmptyState
                icon={Check}
                title={t('trades.crm.no_followups_title')}
                message={t('trades.crm.no_followups_message')}
              />
            )
          }
        </Loaded>
      </Card>
    </Stack>
  );
}
