/** The page's own element with the id. */
export function element<Type extends HTMLElement = HTMLElement>(id: string): Type {
  const found = document.querySelector<Type>(`#${id}`)
  if (!found) throw new Error(`The page lacks "${id}"`)
  return found
}

/** Pressed, it leaves the focus in the text, and with it the keyboard. */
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
