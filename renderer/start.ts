import { fetchStartTexts } from './core/startLanguage.ts';
import { showSplash } from './splash/splash.ts';

// The splash is a small file of its own, on the screen while the program itself still loads.
showSplash();
void import('./main.tsx');
fetchStartTexts();
