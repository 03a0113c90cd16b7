/*
 * Lets the user pick, preview and remove one logo, for light or dark backgrounds. The app's image
 * call yields a path, which goes to the form through onChange; the image element then loads it,
 * and a load failure swaps in an icon and a hint.
 */
import { ImageIcon } from 'lucide-react';
import { useState } from 'react';

import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import {
  Button,
  Field,
  type FieldBinding,
  Icon,
  logoSrc,
  Row,
  useAttempt,
  useToast,
} from '../../../kit/index.ts';
import { useBusiness } from '../../../theme/business.ts';
import { palette } from '../../../theme/tokens.ts';

type LogoChooserProps = FieldBinding<string | null> & { label: string; hint: string; dark?: boolean };

/** The picture is stored as soon as it is chosen; the settings point to it once they are saved. */
export function LogoChooser({ name, value, onChange, label, hint, dark }: LogoChooserProps) {
  const { t } = useT();
  const { push } = useToast();
  const { attempt } = useAttempt();
  const business = useBusiness();
  // Holds the path that failed, not a plain flag, so a failure doesn't stick to the next picture:
  // if 'a.png' fails and 'b.png' is chosen, the two differ and the new one is shown.
  const [brokenPath, setBrokenPath] = useState<string | null>(null);
  const broken = value !== null && value === brokenPath;

  async function choose() {
    // Choosing again may yield the same path, which would still count as broken, so the mark is
    // cleared before the call.
    setBrokenPath(null);
    const { supported, path } = await call('app.selectImage', {
      name: dark ? 'brand-logo-dark' : 'brand-logo',
    });
    // There are three outcomes: no support brings a warning, a path goes to the form, and support
    // without a path leaves the value as it was.
    if (!supported) {
      push({
        title: t('settings.branding.toast.not_available'),
        body: t('settings.branding.toast.not_available_body'),
        level: 'warning',
      });
    } else if (path) onChange(path);
  }

  return (
    <Field group name={name} label={label} hint={broken ? t('settings.branding.logo_broken') : hint}>
      <Row>
        <span
          className="logo-tile"
          style={dark ? { background: palette.dark.bg, color: palette.dark.ink3 } : undefined}
        >
          {value && !broken ? (
            <img
              src={logoSrc(value)}
              alt={business.name ?? 'Zorvaline'}
              onError={() => setBrokenPath(value)}
            />
          ) : (
            <Icon icon={ImageIcon} size={22} />
          )}
        </span>
        <Button
          type="button"
          icon={ImageIcon}
          onClick={() => attempt(choose, { failed: t('settings.branding.toast.image_failed') })}
        >
          {t('settings.branding.choose')}
        </Button>
        {value && (
          <Button type="button" variant="subtle" onClick={() => onChange(null)}>
            {t('common.actions.remove')}
          </Button>
        )}
      </Row>
    </Field>
  );
}
