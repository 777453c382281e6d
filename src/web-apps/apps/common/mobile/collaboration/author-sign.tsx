import './collaboration.css'

/** Shows the initials of a user on a background in the user's colour. */
export function AuthorSign({ color, initials }: { readonly color: string; readonly initials: string }) {
  return (
    <span className="author-sign color" style={{ background: color }} aria-hidden="true">
      {initials}
    </span>
  )
}
