import './theme/theme.css';
import { createRoot } from 'react-dom/client';
import { ConfirmProvider, installPageBehaviours, ToastProvider } from './kit/index.ts';
import { App } from './shell/App.tsx';

installPageBehaviours();

createRoot(document.getElementById('root')!).render(
  <ToastProvider>
    <ConfirmProvider>
      <App />
    </ConfirmProvider>
  </ToastProvider>,
);
