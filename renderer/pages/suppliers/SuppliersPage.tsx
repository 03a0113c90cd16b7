import { useParams } from 'react-router';
import { SupplierDetail } from './SupplierDetail.tsx';
import { SupplierList } from './SupplierList.tsx';

/** Who the shop buys from: the list, or one supplier's page. */
export default function SuppliersPage() {
  const id = Number(useParams().id);
  return id > 0 ? <SupplierDetail key={id} id={id} /> : <SupplierList />;
}
