// biome-ignore format: a list of names reads better as a block
export {
  Armchair, ArrowDownAZ, ArrowDownWideNarrow, ArrowLeft, ArrowLeftRight, ArrowRight, ArrowUpAZ, AtSign, BadgeCent,
  Ban, Banknote, Bed, BookOpen, Building2, Cake, CalendarDays, Check, CheckCheck, ChefHat, ChevronDown, ChevronLeft,
  ChevronRight, ChevronUp, CircleAlert, CircleCheck, CircleDot, CircleMinus, CirclePlus, CircleX, Clock, Clock3,
  Code, Coins, CookingPot, CreditCard, Delete, Download, Drumstick, Ellipsis, Eye, EyeOff, Filter, Flame,
  FlaskConical, FolderOpen, Gift, GitCommitHorizontal, Globe, GlobeOff, Grid2x2, HandCoins, History, IdCard, Info,
  Languages, LayoutGrid, Link, ListChecks, Lock, LogIn, LogOut, Mail, Maximize, Minus, Monitor, Network, PackageOpen,
  Pencil, Phone, Plus, Printer, QrCode, Receipt, ReceiptText, RotateCcw, Save, Search, Send, Settings, Share2,
  ShoppingBag, ShoppingCart, SlidersHorizontal, Split, Square, SquarePen, SquarePlus, SquareX, StickyNote, Store,
  Tag, Tags, Terminal, Ticket, TicketPercent, Trash2, TrendingUp, TriangleAlert, Undo2, Unlink, User, UserCheck,
  UserMinus, UserPlus, Users, Wallet, X,
} from 'lucide-react';
