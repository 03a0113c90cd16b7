import '../theme/theme.css';
import { createRoot } from 'react-dom/client';
import { ConfirmProvider, ToastProvider } from '../kit/index.ts';
import { Gallery } from './Gallery.tsx';

createRoot(document.getElementById('root')!).render(
  <ToastProvider>
    <ConfirmProvider>
      <Gallery />
    </ConfirmProvider>
  </ToastProvider>,
);
