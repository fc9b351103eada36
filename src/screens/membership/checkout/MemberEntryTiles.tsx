/*
 * Draws the register and login tiles and reports a press to the parent, which owns the dialogs and
 * passes back the name of the open one to highlight.
 */
import { useTranslation } from 'react-i18next';
import { Tile, TileGrid } from '@/components/payments';

interface MemberEntryTilesProps {
  onRegister(): void;
  onLogin(): void;
  selectedTile?: 'register' | 'login';
}

/** The two ways to put a member on the bill, shown while there is none. */
export function MemberEntryTiles({ onRegister, onLogin, selectedTile }: MemberEntryTilesProps) {
  const { t } = useTranslation();
  // The const assertion keeps names and icons as literal types instead of widening them to string.
  const tiles = [
    { name: 'register', icon: 'UserPlus', title: t('checkoutMembership.checkoutRegisterMember'), onPress: onRegister },
    { name: 'login', icon: 'UserCheck', title: t('checkoutMembership.checkoutLoginMember'), onPress: onLogin },
  ] as const;
  return (
    <TileGrid>
      {tiles.map(({ name, ...tile }) => (
        <Tile key={name} {...tile} isSelected={name === selectedTile} />
      ))}
    </TileGrid>
  );
}
