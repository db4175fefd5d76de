import { ref } from 'vue'

export { formatDateTime as convertTimestampToTime } from '@/base/format/formatDateTime'

/** The widget's modals, each named like the bar's entry that opens it. */
export type ModuleName = 'connectService' | 'feedback' | 'announcement'

/** The first path segment of the CRM's API. */
export const apiPrefixConfig = ref('')
/** The CRM's origin, for pictures that the page loads by itself. Empty for the page's own. */
export const apiServerConfig = ref('')
export const currentProductValue = ref(0)
export const currentModule = ref<ModuleName | null>(null)

export const unreadCount = ref(0)
export const currentWorkOrderId = ref(0)
export const currentWorkOrderStatus = ref(0)

/** The announcement modal has opened by itself. */
export const popupAnnounce = ref(false)
export const currentAnnouncementId = ref<number | null>(null)
/** The list page to come back to, from 1; 0 for none. */
export const currentAnnouncementListPage = ref(0)
