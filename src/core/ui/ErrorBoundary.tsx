import { Component, type ReactNode } from "react";

interface ErrorBoundaryProps {
  /** Rendered instead of the children if one of them fails to load or to render. */
  fallback: (error: unknown) => ReactNode;
  children: ReactNode;
}

/** Without it, an error in one component blanks the whole screen. React only supports this in classes. */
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
