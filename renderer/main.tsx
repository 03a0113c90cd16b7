import './theme/theme.css';
import { createRoot } from 'react-dom/client';
import { setImageSource } from './core/imageSource.ts';
import { ConfirmProvider, installPageBehaviours, ToastProvider } from './kit/index.ts';
import { App } from './shell/App.tsx';

installPageBehaviours();
setImageSource(async () => (await import('./shell/camera/askForImage.tsx')).askForImage());

createRoot(document.getElementById('root')!).render(
  <ToastProvider>
    <ConfirmProvider>
      <App />
    </ConfirmProvider>
  </ToastProvider>,
);
