import { useQuery } from '../../core/queries.ts';
import { Loaded } from '../../kit/index.ts';
import { ChartCard } from './ChartCard.tsx';
import { MappingCard } from './MappingCard.tsx';
import './ledger.css';

/** Where the program's postings land, and the accounts to choose from. */
export default function AccountingSettings() {
  const query = useQuery('accounting.mapping');
  return (
    <Loaded query={query}>
      {(stored) => (
        <>
          <MappingCard {...stored} />
          <ChartCard />
        </>
      )}
    </Loaded>
  );
}
