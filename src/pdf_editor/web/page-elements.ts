/** Returns the element with this id. Throws an error if it doesn't exist or has a different type. */
export function elementById<Kind extends HTMLElement>(id: string, kind: new () => Kind): Kind {
  const element = document.getElementById(id)
  if (!(element instanceof kind)) throw new Error(`The page has no ${kind.name} "${id}"`)
  return element
}

export function onTap(id: string, run: () => unknown): void {
  elementById(id, HTMLButtonElement).addEventListener('click', run)
}
