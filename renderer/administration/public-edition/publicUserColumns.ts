/*
 * Describes the table of the public edition's users, with a link to each user's files and a button
 * to lock or unlock. The button changes nothing itself: it hands the user to the callback given to
 * `publicUserColumns`. Its label and colour both rest on `isLocked`, so they can't disagree.
 */
import { ElButton, ElTooltip } from 'element-plus'
import { h } from 'vue'
import { RouterLink } from 'vue-router'
import { formatDateTime } from '@/base/format/formatDateTime'
import { t } from '@/base/i18n'
import { operationColumn, textColumn } from '@/lists/table/basicColumns'
import type { ListColumn } from '@/lists/table/ListColumn'
import { ROLE, type TextTable, USER_STATUS } from '@/session/api/codes'
import type { PublicEditionUser } from '@/session/api/sambroUsers'

const ROLE_TEXT: TextTable = { [ROLE.USER]: '普通用户', [ROLE.ADMIN]: '管理员', [ROLE.CHANNEL_CREATOR]: '创建渠道用户' }

/**
 * A role without an entry shows as a dash.
 */
const roleFilter = (role: number) => ROLE_TEXT[role] ?? '-'

export const isLocked = ({ status }: PublicEditionUser) => status === USER_STATUS.DISABLED

/** What the user's button does. */
export const lockAction = (user: PublicEditionUser) => (isLocked(user) ? '解封' : '封禁')

function filesLink({ id, origin_id, nickname }: PublicEditionUser) {
  // The route takes the user's `id` as its parameter, while `origin_id` travels in the query.
  const to = { name: 'sambroUserFiles', params: { uid: id }, query: { origin_id } }
  return h(ElTooltip, { content: '查看用户文件', placement: 'right' }, () =>
    h(RouterLink, { to, class: 'files-link' }, () => nickname),
  )
}

export function publicUserColumns(
  lockOrUnlockUser: (user: PublicEditionUser) => void,
): ListColumn<PublicEditionUser>[] {
  // Fixes the row type once, so that the functions below know the type of `user`.
  const text = textColumn<PublicEditionUser>
  return [
    text('ID', 70, (user) => user.id),
    { ...text(t('用户名'), 110, (user) => user.origin_id), grows: true },
    { header: '用户昵称', width: 110, grows: true, cell: filesLink },
    text('用户类型', 100, (user) => (user.config?.channel ? '渠道用户' : '系统用户')),
    text('权限', 116, (user) => roleFilter(user.role)),
    text('最近登录时间', 176, (user) => formatDateTime(user.latest_login_utc)),
    text(t('创建时间'), 176, (user) => formatDateTime(user.created_utc)),
    text('百度来源', 100, (user) => user.bd_vid || '-'),
    {
      // The header is a function because it holds a line break element, and Vue wants fresh nodes
      // for each rendering.
      header: () => h('span', ['上传文件总数', h('br'), '(当日 / 总数)']),
      width: 120,
      wraps: true,
      // The defaults stand in for missing counts only: a user with just `total_count` 12 shows "0
      // / 12".
      cell: ({ today_count = 0, total_count = 0 }) => `${today_count} / ${total_count}`,
    },
    operationColumn(84, (user) =>
      h(
        ElButton,
        {
          type: isLocked(user) ? 'success' : 'danger',
          size: 'small',
          plain: true,
          onClick: () => lockOrUnlockUser(user),
        },
        () => lockAction(user),
      ),
    ),
  ]
}
