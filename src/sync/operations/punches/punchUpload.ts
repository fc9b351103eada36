import { SupabaseRequestError } from '@/core/backend';
import type { StaffTimePunchV2 } from '@/core/database';
import { perTerminal, type Terminal } from '@/core/terminal';
import { punchesBySchema, toStaffTimePunchRow } from '@/session/rules/staffPunches';
import { sessionUserId } from '../foundations/companyScope';

type Uploader = Pick<Terminal, 'db' | 'backend'>;

interface Upload {
  uploaded: number;
  failures: unknown[];
}

const TABLE = 'staff_time_punches';
/** The answers that can be one row's fault. Any other failure would strike every row alike. */
const ROW_REFUSALS = [400, 403, 409, 422];

const uploadsOf = perTerminal((): { running?: Promise<Upload> } => ({}));

async function uploadStaffPunches(terminal: Uploader): Promise<Upload> {
  const { db, backend } = terminal;
  const upload: Upload = { uploaded: 0, failures: [] };

  async function send(schema: string, punches: StaffTimePunchV2[], userId: string): Promise<void> {
    // Another account may have signed in since the last request.
    if ((await sessionUserId(terminal)) !== userId) return;
    const rows = punches.map((punch) => toStaffTimePunchRow(punch, userId));
    const { error, status } = await backend.supabaseClient
      .schema(schema)
      .from(TABLE)
      .upsert(rows, { onConflict: 'id', ignoreDuplicates: true });

    if (!error) {
      if (db.isOpen) db.write((tx) => punches.map(({ id }) => tx.delete('StaffTimePunchV2', id)));
      upload.uploaded += punches.length;
    } else if (punches.length > 1 && ROW_REFUSALS.includes(status)) {
      for (const punch of punches) await send(schema, [punch], userId);
    } else {
      upload.failures.push(new SupabaseRequestError(TABLE, error, status));
    }
  }

  try {
    const queued = db.query('StaffTimePunchV2').sort('punchedAt').all();
    const userId = queued.length > 0 && (await sessionUserId(terminal));
    if (!userId) return upload;
    for (const [schema, punches] of punchesBySchema(queued, userId)) await send(schema, punches, userId);
  } catch (error) {
    upload.failures.push(error);
  }
  return upload;
}

function startUpload(terminal: Uploader): Promise<Upload> {
  const uploads = uploadsOf(terminal);
  uploads.running = uploadStaffPunches(terminal).finally(() => {
    uploads.running = undefined;
  });
  return uploads.running;
}

/** Sends the stored punches and says how many. Never fails; does nothing offline or while an upload is running. */
export async function syncStaffPunches(terminal: Uploader): Promise<number> {
  if (uploadsOf(terminal).running || !terminal.backend.isAppOnline() || !terminal.db.isOpen) return 0;
  const { uploaded, failures } = await startUpload(terminal);
  for (const failure of failures) console.warn('[attendance] punch upload failed:', failure);
  return uploaded;
}

/** The punches' step of the full push: waits for a running upload, sends all that is left, and fails if any failed. */
export async function pushStaffPunches(terminal: Uploader): Promise<void> {
  if (!terminal.db.query('StaffTimePunchV2').exists()) return;
  if (!(await sessionUserId(terminal))) throw new SupabaseRequestError(TABLE, 'No session to send them with');
  while (uploadsOf(terminal).running) await uploadsOf(terminal).running;
  const { failures } = await startUpload(terminal);
  if (failures.length > 0) throw failures[0];
}
