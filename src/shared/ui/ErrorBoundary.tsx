import { Component, type ErrorInfo, type ReactNode } from "react";
import { telemetry } from "@/shared/lib/diagnostics/telemetry";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { LoadErrorState } from "./LoadErrorState";

interface CapturingErrorBoundaryProps {
  children: ReactNode;
  fallback?: ReactNode | ((error: unknown) => ReactNode);
  /** The children get another try when one of these values changes. */
  resetKeys?: readonly unknown[];
}

/** Keeps a failing part of the screen from taking the page down. */
export class CapturingErrorBoundary extends Component<
  CapturingErrorBoundaryProps,
  { failure: { error: unknown } | null }
> {
  override state: { failure: { error: unknown } | null } = { failure: null };

  static getDerivedStateFromError(error: unknown) {
    return { failure: { error } };
  }

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo) {
    telemetry.withScope((scope) => {
      scope.setExtra("componentStack", componentStack);
      telemetry.captureException(error);
    });
  }

  override componentDidUpdate(previous: CapturingErrorBoundaryProps) {
    if (this.state.failure && haveKeysChanged(previous.resetKeys, this.props.resetKeys)) {
      this.setState({ failure: null });
    }
  }

  override render() {
    const { children, fallback } = this.props;
    const { failure } = this.state;
    if (!failure) return children;
    if (typeof fallback === "function") return fallback(failure.error);
    return fallback === undefined ? <ReloadPage /> : fallback;
  }
}

function haveKeysChanged(before: readonly unknown[] | undefined, now: readonly unknown[] | undefined) {
  if (before === now) return false;
  if (!before || !now || before.length !== now.length) return true;
  return before.some((key, index) => !Object.is(key, now[index]));
}

function ReloadPage() {
  const { t } = useI18n();
  return (
    <LoadErrorState
      title={t("Что-то пошло не так")}
      description={t("Попробуйте перезагрузить страницу")}
      onRetry={() => location.reload()}
    />
  );
}
