/*
 * Puts the question in an alert with a cancel and a destructive button, and reduces the answer to
 * a boolean.
 */
import { Alert } from 'qv/ui/alert';
import { getString } from 'qv/utils/localization-string-handler';

/**
 * Matches the position of Delete in `otherButtons`, so the two must change together.
 */
const DELETE_BUTTON = 0;

/** Asks whether an account may go, with its documents. */
export async function confirmDeletion(): Promise<boolean> {
  const answer = await Alert.show({
    title: getString('veveravod_client.Delete Account Confirmation'),
    message: getString('veveravod_client.The documents downloaded from it are deleted too'),
    cancelButton: getString('Cancel'),
    otherButtons: [{ label: getString('Delete'), destructive: true }],
  });
  return answer === DELETE_BUTTON;
}
