import { Bot } from 'lucide-react';
import { useLocation, useNavigate } from 'react-router';

import { useT } from '../../core/language.ts';
import { mayOpen } from '../../core/pages.ts';
import { Button, useSurface } from '../../kit/index.ts';
import { publishedScreen, screenFromPath } from './aiScreen.ts';

/** Where the assistant itself is on screen, or nothing is there to ask about. */
const NOT_HERE = /^\/(assistant|pos|settings|account)(\/|$)/;

/** Opens the assistant with a description of this screen. */
export function AskAiButton() {
  const { t } = useT();
  const navigate = useNavigate();
  const { pathname, search } = useLocation();
  const { isPhone } = useSurface();
  if (!mayOpen('/assistant') || NOT_HERE.test(pathname)) return null;

  function ask() {
    const context = { ...screenFromPath(pathname, search), ...publishedScreen() };
    navigate(`/assistant?context=${encodeURIComponent(JSON.stringify(context))}`);
  }

  return (
    <Button
      variant="subtle"
      size="sm"
      icon={Bot}
      iconOnly={isPhone}
      aria-label={isPhone ? t('ai.ask_here') : undefined}
      onClick={ask}
    >
      {!isPhone && t('ai.ask_here')}
    </Button>
  );
}
