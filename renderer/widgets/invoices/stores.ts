import { ref } from 'vue'
import type { BillingConfigs } from './records'

export const csrfToken = ref('')
/** The first path segment of the billing API. */
export const apiPrefixConfig = ref('')
export const configs = ref<BillingConfigs>({})
/** Empty while the dialog is closed: the steps then do not exist. */
export const currentStep = ref<'' | 'list' | 'apply'>('')
export const selectedBills = ref<number[]>([])
/** False from a 401 of the billing service until the next sign-on. */
export const isLogin = ref(true)
