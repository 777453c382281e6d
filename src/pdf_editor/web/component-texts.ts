import chineseTexts from './locale/zh-CN/viewer.ftl?raw'
import { components } from './pdf-library'

/**
 * The texts of the library's components, in the page's language. It has the English ones built in and fetches others
 * from addresses that a link of the page lists; these lie in the page's memory, where pages from disk can read them too.
 */
export function createComponentTexts(): InstanceType<typeof components.GenericL10n> {
  if (document.documentElement.lang !== 'zh-CN') return new components.GenericL10n(undefined)
  const addressOf = (text: string) => URL.createObjectURL(new Blob([text]))
  const link = document.createElement('link')
  link.type = 'application/l10n'
  link.href = addressOf(JSON.stringify({ 'zh-cn': addressOf(chineseTexts) }))
  document.head.append(link)
  return new components.GenericL10n('zh-CN')
}
