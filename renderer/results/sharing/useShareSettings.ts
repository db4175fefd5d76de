import { computed, reactive, shallowRef } from 'vue'
import { t } from '@/base/i18n'
import { notification } from '@/base/notices/notification'
import { checkShare, createShare, modifyShareSetting, type ShareRecord, type ShareSettings } from '@/session/api/shares'
import { showFailure } from '@/session/errors/showFailure'
import type { CompareId } from '@/session/protocol/DiffRecord'
import { getShareAddress } from './getShareAddress'
import { CUSTOM_EXPIRY, EXPIRE_OPTIONS, findShareProblem, generatePassword, type ShareForm } from './shareSettings'

/** The share of one comparison: `load` finds or creates it, and every change is saved at once. */
export function useShareSettings(compareId: CompareId) {
  const shareKey = shallowRef('')
  /** When the share ends; unknown for one that was just created and has not been saved since. */
  const shareInfo = shallowRef<Partial<Pick<ShareRecord, 'expires_at' | 'expired'>>>()
  const form = reactive<ShareForm>({ expire: 1, manualExpire: '', enable_password: false, password: '' })

  const shareAddress = computed(() =>
    shareKey.value ? getShareAddress(shareKey.value, form.enable_password ? form.password : undefined) : '',
  )
  // Settings that were refused are not on the server, so the text would carry a password that opens nothing.
  const linkCopyDisabled = computed(() =>
    Boolean(!shareKey.value || shareInfo.value?.expired || findShareProblem(form)),
  )

  /** The settings as the server has them. */
  let stored: Partial<ShareSettings> = {}

  function showStored() {
    const { expire = 1, enable_password = false, password } = stored
    const isOffered = EXPIRE_OPTIONS.some(({ value }) => value === expire)
    form.expire = isOffered ? expire : CUSTOM_EXPIRY
    form.manualExpire = isOffered ? '' : String(expire)
    form.enable_password = enable_password
    form.password = password ?? ''
  }

  function show(record: Partial<ShareRecord>) {
    shareKey.value = record.share_key ?? ''
    stored = record
    showStored()
  }

  async function load() {
    const existing = await checkShare(compareId).then(({ data }) => data, console.error)
    if (existing?.share_key) {
      shareInfo.value = existing
      return show(existing)
    }
    try {
      show((await createShare(compareId)).data)
    } catch (failure) {
      showFailure(failure, t('创建分享文件失败'))
    }
  }

  async function send(settings: ShareSettings) {
    await modifyShareSetting(shareKey.value, settings)
    stored = settings
    shareInfo.value = (await checkShare(compareId)).data ?? undefined
    notification.success(t('修改分享设置成功'))
  }

  /** One click can leave a field and choose an option. The two saves must reach the server in that order. */
  let saving = Promise.resolve()

  function save() {
    const problem = findShareProblem(form)
    if (problem) return notification.warning(problem)
    const { expire, manualExpire, enable_password, password } = form
    const settings = {
      expire: expire === CUSTOM_EXPIRY ? Number(manualExpire) : expire,
      enable_password,
      password: enable_password ? password : '',
    }
    const thisSave = saving
      .then(() => send(settings))
      .catch((failure) => {
        showFailure(failure)
        // what is not saved must not stay: the owner would send off a link that only seems to have its password
        if (saving === thisSave) showStored()
      })
    saving = thisSave
  }

  function switchExpiry() {
    if (form.expire === CUSTOM_EXPIRY) form.manualExpire = ''
    else save()
  }

  /** A new password while passwords are on, else none. */
  function renewPassword() {
    form.password = form.enable_password ? generatePassword() : ''
    save()
  }

  return { shareKey, shareInfo, form, shareAddress, linkCopyDisabled, load, save, switchExpiry, renewPassword }
}
