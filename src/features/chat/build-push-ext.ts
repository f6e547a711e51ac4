interface Sender {
  currentUserID: string
  currentNickName: string
}

/** What comes back when the other side taps the system's notification of a message. */
export const buildPushExt = ({ currentUserID, currentNickName }: Sender, { projectId = '', applyId = '' }) => JSON.stringify({
  entity: {
    page_index: 'im_list',
    im_account_id: currentUserID || undefined,
    project_id: projectId || undefined,
    apply_id: applyId || undefined,
  },
  senderNickName: currentNickName,
})
