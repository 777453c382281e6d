/** Invisible text that screen readers say each time it changes. */
export function SpokenText({ text }: { readonly text: string }) {
  return <output className="spoken-text">{text}</output>
}
