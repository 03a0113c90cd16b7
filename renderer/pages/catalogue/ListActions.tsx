import { FolderTree, Ruler, Tag } from 'lucide-react';
import { useState } from 'react';
import { useSettings } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { CatalogListManager, type ListKind } from '../../features/lists/index.ts';
import { Actions } from '../../kit/index.ts';

/** The actions that open the catalogue's short lists, and the dialog that they open. */
export function useListActions() {
  const { t } = useT();
  const showsBrands = useSettings().pos.show_brands;
  const [list, setList] = useState<ListKind | null>(null);
  return {
    actions: [
      { label: t('products.page.categories'), icon: FolderTree, onClick: () => setList('category') },
      { label: t('products.page.units'), icon: Ruler, onClick: () => setList('unit') },
      showsBrands && { label: t('products.page.brands'), icon: Tag, onClick: () => setList('brand') },
    ],
    dialog: list && <CatalogListManager kind={list} onClose={() => setList(null)} />,
  };
}

/** For the product editor, whose choices follow the lists by themselves. */
export function ListActions() {
  const { actions, dialog } = useListActions();
  return (
    <>
      <Actions size="sm" items={actions} />
      {dialog}
    </>
  );
}
