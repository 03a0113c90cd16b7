import './theme/theme.css';
import { createRoot } from 'react-dom/client';
import { setImageSource } from './core/imageSource.ts';
import { registerPages } from './core/pages.ts';
import { fetchStartFont } from './core/startLanguage.ts';
import { ConfirmProvider, installPageBehaviours, SearchScanner, ToastProvider } from './kit/index.ts';
import { ENTRANCES } from './pages/entrances.ts';
import { ROUTES } from './pages/routes.ts';
import { App } from './shell/App.tsx';
import { lazyScreens } from './shell/screens.tsx';

// While the first screen is made, which waits for it.
void fetchStartFont();
registerPages(ROUTES);
installPageBehaviours();
setImageSource(async () => (await import('./features/camera/askForImage.tsx')).askForImage());

createRoot(document.getElementById('root')!).render(
  <ToastProvider>
    <SearchScanner />
    <ConfirmProvider>
      <App screens={lazyScreens(ROUTES, ENTRANCES)} />
    </ConfirmProvider>
  </ToastProvider>,
);

// The Chinese font is a hundred files, each read only when needed. Even their list would double the first styles.
// It loads behind the splash, once the first screen is laid out.
setTimeout(() => void import('@fontsource-variable/noto-sans-sc/wght.css'), 500);
