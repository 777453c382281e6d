import { Component, type ReactNode } from 'react'

interface FailureGuardProps {
  readonly onFailure: () => void
  readonly children: ReactNode
}

/** Keeps an error in its content from removing the whole page. After an error, it shows nothing. */
export class FailureGuard extends Component<FailureGuardProps, { readonly hasFailed: boolean }> {
  override state = { hasFailed: false }

  static getDerivedStateFromError() {
    return { hasFailed: true }
  }

  override componentDidCatch(error: unknown): void {
    reportError(error)
    this.props.onFailure()
  }

  override render(): ReactNode {
    return this.state.hasFailed ? null : this.props.children
  }
}
