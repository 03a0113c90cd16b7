import '../theme/theme.css';
import { createRoot } from 'react-dom/client';
import { ConfirmProvider, installPageBehaviours, ToastProvider } from '../kit/index.ts';
import { Gallery } from './Gallery.tsx';
import { openSampleShop } from './sampleShop.ts';

installPageBehaviours();
openSampleShop();

createRoot(document.getElementById('root')!).render(
  <ToastProvider>
    <ConfirmProvider>
      <Gallery />
    </ConfirmProvider>
  </ToastProvider>,
);
