import { Spinner } from '../kit/index.ts';

export function App() {
  return <Spinner />;
}
