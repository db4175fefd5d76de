import { ref } from 'vue'
import type { BillingConfigs } from './records'

/** The first path segment of the billing API. */
export const apiPrefixConfig = ref('')
export const configs = ref<BillingConfigs>({})
/** Empty while the dialog is closed: the steps then do not exist. */
export const currentStep = ref<'' | 'list' | 'apply'>('')
export const selectedBills = ref<number[]>([])
/** An application is on its way. */
export const isSubmitting = ref(false)
/** False before the first sign-on, and from a 401 of the billing service until the next one. */
export const isLogin = ref(false)
