import './collaboration.css'

/** A user's initials on his colour. */
export function AuthorSign({ color, initials }: { readonly color: string; readonly initials: string }) {
  return (
    <span className="author-sign color" style={{ background: color }} aria-hidden="true">
      {initials}
    </span>
  )
}
