export function StepHeading({ title, subtitle }: { title: string; subtitle?: string }) {
  return (
    <div className="mb-7 text-center">
      <h1 className="font-semibold text-xl">{title}</h1>
      {subtitle && <p className="mt-1 text-muted-foreground text-sm">{subtitle}</p>}
    </div>
  );
}
