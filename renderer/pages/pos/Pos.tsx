import { GraduationCap, Plus, ShoppingCart } from 'lucide-react';
import { type MouseEvent, memo, useLayoutEffect, useState } from 'react';
import { useNavigate } from 'react-router';

import { useApp } from '../../core/app.ts';
import { call, useOnce } from '../../core/calls.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useAuthorization } from '../../features/authorization/index.ts';
import { useWhichDrawer } from '../../features/cash/index.ts';
import { previewSlips } from '../../features/kitchenSlips/index.ts';
import { useModifierMenu } from '../../features/modifiers/index.ts';
import {
  Button,
  Notice,
  playCue,
  useConfirm,
  useRootAttribute,
  useSurface,
  useToast,
} from '../../kit/index.ts';
import { BranchNotice } from '../../shell/BranchNotice.tsx';
import { ClockNotice } from '../../shell/ClockNotice.tsx';
import type { CueName } from '../../theme/sound/cues.ts';
import { leaveTill } from './actions/cart.ts';
import { stillDue } from './actions/partPayments.ts';
import { createTill, type TillHost } from './actions/till.ts';
import { CartPanel } from './cart/CartPanel.tsx';
import { ModernCart } from './cart/ModernCart.tsx';
import { Catalogue } from './catalogue/Catalogue.tsx';
import { afterPaint } from './frame/afterPaint.ts';
import { PosFooter } from './frame/PosFooter.tsx';
import { TillBar } from './frame/TillBar.tsx';
import {
  tillPlace,
  useCustomerDisplay,
  useFreshTill,
  useLeftCart,
  useTileCounts,
  useTillLinks,
} from './frame/useTillEffects.ts';
import { useTillKeys } from './frame/useTillKeys.ts';
import { itemCount } from './sale/sale.ts';
import { TillContext, useTill, useTillSettings, useTillState } from './tillContext.ts';
import { TillSheets } from './wiring/TillSheets.tsx';
import './pos.css';

/** Another branch or outlet has its own stock and shift, so it gets a fresh till. */
export default function Pos() {
  const place = useApp(tillPlace);
  return <ConnectedTill key={place} place={place} />;
}

/** Making a sound takes some milliseconds, which would hold up the line or the change that the cashier waits for. */
function playAfterPaint(cue: CueName): void {
  afterPaint(() => playCue(cue));
}

/** Makes the till's store and connects it to the window. It draws nothing of the sale itself. */
function ConnectedTill({ place }: { place: string }) {
  const { authorize, dialog } = useAuthorization();
  const { askingDrawer, drawerQuestion } = useWhichDrawer();
  const menu = useModifierMenu(useApp((app) => app.moduleOn('restaurant')));
  const host: TillHost = {
    app: useApp.getState,
    call,
    sendOnce: useOnce(),
    notify: useToast().push,
    playCue: playAfterPaint,
    confirm: useConfirm(),
    authorize,
    askingDrawer,
    navigate: useNavigate(),
    hasModifiers: (productId) => menu.groupsFor(productId).length > 0,
    previewSlips,
  };
  const [till] = useState(() => createTill(host, useApp.getState().profile?.pos.orderTypes?.[0]));
  useLayoutEffect(() => {
    till.host = host;
  });
  // Without the menu the till still sells: checkout refuses an item that lacks a required choice.
  useFreshTill(till, menu.ready || menu.failed);
  useTillLinks(till);
  useTillKeys(till);
  useTileCounts(till);
  useCustomerDisplay(till);
  useLeftCart(till, place);
  return (
    <TillContext value={till}>
      <Layout />
      <TillSheets menu={menu} />
      {dialog}
      {drawerQuestion}
    </TillContext>
  );
}

/** A button that kept the focus would be pressed again by the Enter of a slow scanner or of a short code. */
function leaveFocus(event: MouseEvent): void {
  if (event.defaultPrevented || !(event.target as Element).closest('button')) return;
  event.preventDefault();
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
}

const Layout = memo(function Layout() {
  const { t } = useT();
  const till = useTill();
  const layout = useTillSettings().till_layout;
  useRootAttribute('data-till', layout);
  const training = useApp((app) => app.training);
  const { isPhone, isCompact } = useSurface();
  const [phoneShowsCart, setPhoneShowsCart] = useState(false);
  const cart = layout === 'classic' ? <CartPanel /> : <ModernCart variant={layout} />;
  return (
    <div className="till" data-layout={layout} data-compact={isCompact || undefined}>
      <TillBar />
      <ClockNotice />
      <BranchNotice onSwitch={(step) => leaveTill(till, step)} />
      {training && (
        <Notice tone="warn" icon={GraduationCap}>
          <strong>{t('pos.till.practice.on')}</strong> · {t('pos.till.practice.on_body')}
        </Notice>
      )}
      {/* biome-ignore lint/a11y/noStaticElementInteractions: only keeps the focus off the buttons inside */}
      <div className="till-body" onMouseDown={leaveFocus}>
        {isPhone ? (
          phoneShowsCart ? (
            cart
          ) : (
            <Catalogue />
          )
        ) : (
          <>
            {layout === 'classic' && cart}
            <Catalogue />
            {layout !== 'classic' && cart}
          </>
        )}
      </div>
      {isPhone ? <PhoneSwitch showsCart={phoneShowsCart} onSwitch={setPhoneShowsCart} /> : <PosFooter />}
    </div>
  );
});

/** A phone has room for the products or the cart. */
function PhoneSwitch({
  showsCart,
  onSwitch,
}: {
  showsCart: boolean;
  onSwitch: (showsCart: boolean) => void;
}) {
  const { t } = useT();
  useRootAttribute('data-phone-till', showsCart ? 'cart' : 'products');
  const count = useTillState(({ sale }) => itemCount(sale));
  const due = useTillState(stillDue);
  if (showsCart) {
    return (
      <Button icon={Plus} className="till-switch" onClick={() => onSwitch(false)}>
        {t('pos.till.view_products')}
      </Button>
    );
  }
  return (
    <Button
      variant="primary"
      icon={ShoppingCart}
      className="till-switch cart-pay"
      onClick={() => onSwitch(true)}
    >
      {t('pos.till.view_cart', { count })}
      <strong className="num">{money(due)}</strong>
    </Button>
  );
}
