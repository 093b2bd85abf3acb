import { Component, type ReactNode } from 'react';
import { crashReporting } from '../device/crashReporting';
import { CrashFallback } from './CrashFallback';

/** A class, since only a class component can catch what its tree throws while it draws. */
export class ErrorCatcher extends Component<{ children: ReactNode }, { broken: boolean }> {
  override state = { broken: false };

  static getDerivedStateFromError(): { broken: boolean } {
    return { broken: true };
  }

  override componentDidCatch(error: unknown): void {
    crashReporting.report(error);
  }

  restart = (): void => this.setState({ broken: false });

  override render(): ReactNode {
    return this.state.broken ? <CrashFallback resetError={this.restart} /> : this.props.children;
  }
}
