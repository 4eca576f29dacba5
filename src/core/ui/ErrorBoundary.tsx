import { Component, type ReactNode } from "react";

interface ErrorBoundaryProps {
  /** Takes the place of the children when one of them cannot be fetched or drawn. */
  fallback: (error: unknown) => ReactNode;
  children: ReactNode;
}

/** Without it, one broken part leaves the whole screen white. React catches errors in classes only. */
export class ErrorBoundary extends Component<ErrorBoundaryProps, { failure?: { error: unknown } }> {
  override state: { failure?: { error: unknown } } = {};

  static getDerivedStateFromError(error: unknown) {
    return { failure: { error } };
  }

  override render() {
    const { failure } = this.state;
    return failure ? this.props.fallback(failure.error) : this.props.children;
  }
}
