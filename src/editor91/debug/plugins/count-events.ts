/** Invisible plugin that counts the events of the editor and reports the numbers to the developer page. */
import { EditorLink } from './editor-link'

const counts = new Map<string, number>()
const news = new BroadcastChannel('plugins')

new EditorLink(({ type, eventName }) => {
  if (type !== 'onEvent') return
  const name = String(eventName)
  counts.set(name, (counts.get(name) ?? 0) + 1)
  news.postMessage(`${name}: ${counts.get(name)}`)
})
