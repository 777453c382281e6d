/** The page's own element with the id. */
export function element<Type extends HTMLElement = HTMLElement>(id: string): Type {
  const found = document.querySelector<Type>(`#${id}`)
  if (!found) throw new Error(`The page lacks "${id}"`)
  return found
}
