import type { ApplicationServices } from '../services/application-services'

/** Tells the user why something cannot be done. Ends once he has closed it. */
export function warn(
  { dialogs, translation }: Pick<ApplicationServices, 'dialogs' | 'translation'>,
  text: string,
): Promise<void> {
  return dialogs.alert({ title: translation.t('Main.notcriticalErrorTitle'), text }, translation.t('Main.textOk'))
}
