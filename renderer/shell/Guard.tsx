import type { ReactNode } from 'react';

import { useApp } from '../core/app.ts';
import { isKitchenWindow } from '../core/kitchenWindow.ts';
import { closedBy, type PageGuard } from '../core/pages.ts';
import { ClosedPage } from '../features/page/index.ts';

/** Shows a page only where its module is on and the person holds its permission. */
export function Guard({ children, ...guard }: PageGuard & { children: ReactNode }) {
  const closed = useApp((app) => closedBy(guard, app));
  return closed && !isKitchenWindow() ? (
    <ClosedPage by={closed} permission={guard.permission ?? guard.anyPermission?.[0]} />
  ) : (
    children
  );
}
