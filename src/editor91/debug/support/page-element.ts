/** Returns the element with the ID. Throws an error if the page has none. */
export function element<Type extends HTMLElement = HTMLElement>(id: string): Type {
  const found = document.querySelector<Type>(`#${id}`)
  if (!found) throw new Error(`The page lacks "${id}"`)
  return found
}

/** Creates a button. A press on it leaves the focus, and with it the keyboard, in the text. */
export function pageButton(name: string, press: () => void): HTMLButtonElement {
  const button = document.createElement('button')
  button.textContent = name
  return keepsFocus(button, press)
}

export function keepsFocus<Button extends HTMLElement>(button: Button, press: () => void): Button {
  button.addEventListener('mousedown', event => event.preventDefault())
  button.addEventListener('click', press)
  return button
}
