import { Component, type ReactNode } from 'react';

import { ErrorState } from '../kit/index.ts';

type Props = { children: ReactNode; resetKey: string };

/** Keeps the menu in reach when a page stops: the person goes on elsewhere, or tries it again. */
export class PageFailure extends Component<Props, { message: string | null }> {
  override state = { message: null };

  static getDerivedStateFromError(failure: unknown) {
    return { message: failure instanceof Error ? failure.message : String(failure) };
  }

  override componentDidUpdate(before: Props) {
    if (before.resetKey !== this.props.resetKey && this.state.message !== null) {
      this.setState({ message: null });
    }
  }

  override render() {
    const { message } = this.state;
    if (message === null) return this.props.children;
    return <ErrorState message={message} onRetry={() => this.setState({ message: null })} />;
  }
}
