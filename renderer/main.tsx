import './theme/theme.css';
import { createRoot } from 'react-dom/client';
import { ConfirmProvider, ToastProvider } from './kit/index.ts';
import { App } from './shell/App.tsx';

createRoot(document.getElementById('root')!).render(
  <ToastProvider>
    <ConfirmProvider>
      <App />
    </ConfirmProvider>
  </ToastProvider>,
);
