import { ViewerExternalServices } from './ViewerExternalServices'

export const GenericCom = {}

export function bindExternalService(app: { externalServices: typeof ViewerExternalServices }) {
  app.externalServices = ViewerExternalServices
}
