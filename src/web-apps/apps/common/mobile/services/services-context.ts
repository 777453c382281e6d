import { createContext, useContext } from 'react'
import type { ApplicationServices } from './application-services'

const ServicesContext = createContext<ApplicationServices | undefined>(undefined)

export const ServicesProvider = ServicesContext.Provider

export function useServices(): ApplicationServices {
  const services = useContext(ServicesContext)
  if (!services) throw new Error('The screen stands outside of the application')
  return services
}
