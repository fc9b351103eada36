/*
 * Draws a titled card with a refresh button and a list of printers, and leaves the buttons of each
 * row to the caller. For every printer, actionsOf is called during render and its result is placed
 * at the end of that row. The card holds no state: data, the loading flag and the handlers all
 * come in as props, so the same card can serve different lists.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '@/components/buttons';
import { Badge, Spinner } from '@/components/indicators';
import { SettingsSection } from '@/components/settings';
import type { SavedPrinter } from '@/core/store';
import { isNetworkPrinter, parseLogicalNames, wordRole } from '@/printing/rules/printerRoles';
import styles from './printing.module.css';
import { roleIcon } from './RoleSwitches';

interface PrinterListCardProps {
  title: string;
  data: readonly SavedPrinter[];
  onPressRefresh: () => void;
  refreshButtonLoading: boolean;
  /** Refresh is the next thing to do, and looks it. */
  leadsOn?: boolean;
  actionsOf: (printer: SavedPrinter) => ReactNode;
  /** Below the list. */
  children?: ReactNode;
}

function PrinterRow({ printer, children }: { printer: SavedPrinter; children: ReactNode }) {
  const { t } = useTranslation();
  const { address, port, modelName, logicalName } = printer;
  // A network printer shows a fixed translated text here in place of its model name. The line
  // below the address then joins only the parts that exist, so a printer without a port shows no
  // separator and no port label.
  const model = isNetworkPrinter(printer) ? t('printingSettings.localIp') : modelName;
  // Duplicates are dropped because each role is also the React key of its badge, and keys must be
  // unique within the list.
  const roles = [...new Set(parseLogicalNames(logicalName))];
  return (
    <li aria-label={address} className={styles.printer}>
      <div className={styles.identity}>
        <strong>{address}</strong>
        <span className={styles.model}>
          {[model, port && `${t('printingSettings.port')} ${port}`].filter(Boolean).join('  •  ')}
        </span>
        {roles.length > 0 && (
          <div className={styles.roles}>
            {roles.map((role) => (
              <Badge key={role} tone="info" icon={roleIcon(role)}>
                {wordRole(role, t)}
              </Badge>
            ))}
          </div>
        )}
      </div>
      <div className={styles.actions}>{children}</div>
    </li>
  );
}

/**
 * The spinner replaces the empty text only while there are no rows; a refresh with rows present
 * leaves them in place. Row keys combine address and position, so two entries with the same
 * address at positions 0 and 1 still get different keys.
 */
export function PrinterListCard(props: PrinterListCardProps) {
  const { title, data, onPressRefresh, refreshButtonLoading, leadsOn, actionsOf, children } = props;
  const { t } = useTranslation();
  const refresh = (
    <Button
      variant={leadsOn ? 'accent' : 'plain'}
      icon="RefreshCw"
      busy={refreshButtonLoading}
      onClick={onPressRefresh}
    >
      {t('actions.refresh')}
    </Button>
  );
  return (
    <SettingsSection title={title} action={refresh}>
      {data.length === 0 ? (
        <div className={styles.empty}>{refreshButtonLoading ? <Spinner /> : t('printingSettings.emptyPrinter')}</div>
      ) : (
        <ul className={styles.printers}>
          {data.map((printer, position) => (
            <PrinterRow key={`${printer.address} ${position}`} printer={printer}>
              {actionsOf(printer)}
            </PrinterRow>
          ))}
        </ul>
      )}
      {children}
    </SettingsSection>
  );
}
