/*
 * Shows the design being edited in the sign-in frame, at the size of a desktop or a phone. Device
 * and screen are local state and never touch the design. The chosen screen decides, through
 * `layoutFor`, which layout the frame gets; the form inside is the same sample for each. The frame
 * is told the device's width, as the window's own would not match the preview. The stage is
 * `inert` and hidden from screen readers, so its sample fields can't be focused or used.
 */
import { Monitor, Smartphone } from 'lucide-react';
import { useRef, useState } from 'react';

import {
  layoutFor,
  SIGN_IN_SCREENS,
  type SignInDesign,
  type SignInScreen,
} from '../../../../shared/signIn/design.ts';
import { useT } from '../../../core/language.ts';
import { AuthFrame, OnForm } from '../../../features/signIn/index.ts';
import {
  BrandMark,
  Button,
  Card,
  Field,
  Icon,
  Input,
  Row,
  Segmented,
  Stack,
  useWidth,
} from '../../../kit/index.ts';
import { useBusiness } from '../../../theme/business.ts';

/**
 * Sizes are in CSS pixels before scaling. `largestScale` caps the zoom where there is room to
 * spare: the phone stays at 0.62 at most, about 242 by 484, and the desktop is never enlarged.
 */
const DEVICES = {
  desktop: { width: 1280, height: 800, largestScale: 1, icon: Monitor },
  phone: { width: 390, height: 780, largestScale: 0.62, icon: Smartphone },
};
/**
 * Stands in until the stage has a measured width; the desktop then starts at 560 / 1280, a zoom of
 * about 0.44.
 */
const UNMEASURED_WIDTH = 560;

/** The real sign-in frame at a device's size, scaled down to fit. */
export function SignInPreview({ design }: { design: SignInDesign }) {
  const { t } = useT();
  const [device, setDevice] = useState<keyof typeof DEVICES>('desktop');
  const [screen, setScreen] = useState<SignInScreen>('login');
  const stage = useRef<HTMLDivElement>(null);
  // Uses `||` and not `??` because a width of 0 must also fall back, or the zoom would be 0. With
  // 640 measured, the desktop is drawn at 640 / 1280 = 0.5, while the phone's 640 / 390 is about
  // 1.64 and is cut to 0.62.
  const room = useWidth(stage) || UNMEASURED_WIDTH;
  const { width, height, largestScale, icon } = DEVICES[device];
  return (
    <>
      <Row>
        <Segmented
          value={device}
          onChange={setDevice}
          aria-label={t('settings.sign_in.preview')}
          options={(['desktop', 'phone'] as const).map((value) => ({
            value,
            label: t(`settings.sign_in.preview_${value}`),
          }))}
        />
        <Segmented
          value={screen}
          onChange={setScreen}
          aria-label={t('settings.sign_in.preview_screen')}
          options={SIGN_IN_SCREENS.map((value) => ({ value, label: t(`settings.sign_in.screen.${value}`) }))}
        />
      </Row>
      <div ref={stage} className="sign-in-stage" inert aria-hidden>
        <div style={{ width, height, zoom: Math.min(largestScale, room / width) }}>
          <AuthFrame design={design} layout={layoutFor(design, screen)} width={width}>
            <SamplePad />
          </AuthFrame>
        </div>
      </div>
      <p className="settings-note sign-in-note">
        <Icon icon={icon} />
        {t('settings.sign_in.preview_note')}
      </p>
    </>
  );
}

function SamplePad() {
  const { t } = useT();
  // The business name may be missing, in which case a fixed one keeps the heading from being
  // blank.
  const { name } = useBusiness();
  return (
    <div className="sample-pad">
      <OnForm>
        <BrandMark placement="login" size={56} radius={16} />
      </OnForm>
      <strong>{name ?? 'Zorvaline'}</strong>
      <Card>
        <Stack>
          <Field label={t('auth.login.username')}>
            <Input readOnly />
          </Field>
          <Field label={t('auth.login.password')}>
            <Input readOnly />
          </Field>
          <Button type="button" variant="primary" size="lg" block>
            {t('auth.login.sign_in')}
          </Button>
        </Stack>
      </Card>
    </div>
  );
}
